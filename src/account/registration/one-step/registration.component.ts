/*
 * Runs the one-page registration dialog from loading its options to the success message. Once the
 * view exists, the options are fetched into a signal, from which the sections are computed.
 * Opening the dialog builds a form from all the sections, and submitting turns its values into a
 * multipart body that goes out through the sender. The answer leads either to the success dialog
 * or to messages in the open one. The form signal marks whether a registration is in progress: it
 * is set on opening and emptied on success.
 */
import {
  type AfterViewInit,
  Component,
  DestroyRef,
  ElementRef,
  computed,
  inject,
  signal,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormControl, type FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { format, isValid, parse } from 'date-fns';
import { RegistrationDocuments, RegistrationStatus } from '../../../records/account.enums';
import { ProductType } from '../../../records/app.enums';
import type { RegistrationOptions } from '../../../records/registration.model';
import { CommonModalService } from '../../../core/messages/common-modal.service';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { RegistrationFiveStepsCustomCheckboxComponent } from '../../../ui/forms/custom-checkbox.component';
import { MISSING_TEXT } from '../../../ui/forms/field-message.component';
import { showBeginning } from '../../../ui/forms/first-error';
import { FormFieldsComponent, formOf } from '../../../ui/forms/form-fields.component';
import { RegistrationFiveStepsSelectModalComponent } from '../../../ui/forms/select-modal.component';
import { FAILED_CONTACT_SUPPORT } from '../../../ui/forms/server-messages';
import { DataProtectionDeclarationComponent } from '../../data-protection/data-protection-declaration.component';
import { PersonalDataControllerMessageComponent } from '../../data-protection/personal-data-controller-message.component';
import { UnfoldingTextComponent } from '../../data-protection/unfolding-text.component';
import { closeWhenLoggedIn } from '../close-when-logged-in';
import { DataUseNoteComponent } from '../data-use-note.component';
import { operatorSite } from '../operator-site';
import { OwnRegistration } from '../own-registration.service';
import { RegistrationSender } from '../registration-sender';
import { sameForAll, typedValues } from '../registration.fields';
import { WaitingRegistrationComponent } from '../waiting-registration.component';
import { registrationSections } from './registration-sections';

/**
 * Used both to hide the field and to look up its control, so it must equal the field's name in the
 * sections.
 */
const BACK = 'proof_of_identity_back';
/**
 * These controls belong to no section. They are added to the form separately, and their names go
 * into the request like those of the other fields.
 */
const CONSENTS = ['accept_terms', 'confirm_data_true', 'confirm_bank_account_owner'];

/**
 * The registration and its sender are provided here, so each instance of this component gets its
 * own pair and keeps no state in common with another instance through them.
 */
@Component({
  selector: 'registration-button',
  imports: [
    ReactiveFormsModule,
    DataProtectionDeclarationComponent,
    PersonalDataControllerMessageComponent,
    UnfoldingTextComponent,
    DataUseNoteComponent,
    FormFieldsComponent,
    ModalComponent,
    RegistrationFiveStepsCustomCheckboxComponent,
    RegistrationFiveStepsSelectModalComponent,
    WaitingRegistrationComponent,
  ],
  providers: [OwnRegistration, RegistrationSender, { provide: MISSING_TEXT, useValue: 'Wymagane' }],
  templateUrl: './registration.component.html',
  styleUrl: '../registration-dialog.css',
})
export class RegistrationComponent implements AfterViewInit {
  private readonly registration = inject(OwnRegistration);
  private readonly commonModalService = inject(CommonModalService);
  private readonly destroyRef = inject(DestroyRef);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly registrationModal = viewChild.required<ModalComponent>('registrationModal');
  private readonly successModal = viewChild.required<ModalComponent>('successModal');
  private readonly waiting = viewChild.required(WaitingRegistrationComponent);

  /**
   * Starts empty, so the sections can be computed before the answer arrives.
   */
  private readonly initialOptions = signal<Partial<RegistrationOptions>>({});
  /**
   * Copies the chosen document type into a signal, because a computed value doesn't notice changes
   * of a form control.
   */
  private readonly documentKind = signal('');
  /**
   * Depends on the options alone. The form is built from this full list, so the control for the
   * back of the document exists whichever type is chosen.
   */
  private readonly allSections = computed(() => registrationSections(this.initialOptions()));
  /** The sections of the form. A passport needs no picture of its back, so that field is left out. */
  protected readonly sections = computed(() => {
    if (this.documentKind() !== RegistrationDocuments.passport) return this.allSections();
    return this.allSections().map(({ title, fields }) => ({
      title,
      fields: fields.filter(({ name }) => name !== BACK),
    }));
  });
  /**
   * Undefined until the dialog is first opened, and again after a successful registration.
   */
  protected readonly registrationForm = signal<FormGroup | undefined>(undefined);
  private readonly sender = inject(RegistrationSender);
  protected readonly isSending = this.sender.isSending;
  protected readonly site = operatorSite;

  constructor() {
    closeWhenLoggedIn(() => !!this.registrationForm());
  }

  ngAfterViewInit(): void {
    // An empty result means there is nothing to do and is passed over silently; any other result
    // that isn't "done" opens the error dialog. This has to wait for the view, because reading a
    // required view child before it exists throws an error.
    void this.registration.find('oneForm').then((found) => {
      if (found?.state !== 'done') return found && this.fail();
      this.initialOptions.set(found.answer);
      // Offers to continue an earlier registration only if it is waiting for the e-mail address to be confirmed. This
      // form can't continue any other.
      this.waiting().ask(found.answer.status === RegistrationStatus.openMail ? found.answer : {});
    });
  }

  protected openForm(): void {
    // Without the version of the terms, the player can't accept them.
    if (this.initialOptions().terms === undefined) return this.fail();
    // The form must be set before the dialog is shown. Each opening creates new controls, so
    // entries from an earlier opening are gone.
    this.registrationForm.set(this.createForm());
    this.registrationModal().show();
  }

  protected async onSubmit(form: FormGroup): Promise<void> {
    // A second press must not clear the messages or build another body while the first request is
    // running.
    if (this.isSending()) return;
    this.registrationModal().clearMessages();
    // The body is built before the sender disables the form. Angular's value of a wholly disabled
    // group includes the disabled controls too, so a later reading would also pick up the back of
    // a passport.
    const body = this.bodyOf(form);
    const result = await this.sender.send(form, () => this.registration.sendOneForm(body));
    if (!result) return;
    if (result.state === 'done') return this.openSuccessModal();
    // If nothing is left over to explain, the empty default clears the dialog's general message.
    const { isShown, rest = '' } = this.sender.explain(form, result);
    this.registrationModal().errorMessage.set(rest);
    if (!isShown) showBeginning(this.element.querySelector('form')!);
  }

  private createForm(): FormGroup {
    const form: FormGroup = formOf(this.allSections().flatMap(({ fields }) => fields));
    // The controls start as '' and become valid only when their value is exactly true, so each box
    // has to be ticked.
    for (const name of CONSENTS) form.addControl(name, new FormControl('', Validators.requiredTrue));
    const { proof_of_identity_type: kind, [BACK]: back } = form.controls;
    kind!.valueChanges.pipe(takeUntilDestroyed(this.destroyRef)).subscribe((value: string) => {
      // Angular also emits a control's value when the control is disabled or enabled. The same
      // type can therefore arrive again, and then nothing needs to change.
      if (value === this.documentKind()) return;
      this.documentKind.set(value);
      // A disabled control is left out of both validation and the form's value, so a passport can
      // be submitted without a picture of its back. Another choice makes the control count again.
      if (value === RegistrationDocuments.passport) back!.disable();
      else back!.enable();
    });
    return form;
  }

  /**
   * Flattens the form into text parts followed by the files. The constant values are spread first,
   * so a form value of the same name would replace them.
   */
  private bodyOf(form: FormGroup): FormData {
    const body = new FormData();
    const files: [string, File][] = [];
    // Null and undefined are sent as an empty string, not as the words "null" or "undefined"; 0 is
    // still sent as "0".
    const add = (name: string, value: unknown) => body.append(name, String(value ?? ''));
    for (const [name, value] of Object.entries(typedValues({ ...sameForAll, ...form.value }))) {
      if (value instanceof File) files.push([name, value]);
      else add(name, name === 'birth_date' ? transformDate(value) : value);
      // The form asks for the address only once, so the repeated value is filled in from the same
      // field.
      if (name === 'email') add('email_repeat', value);
    }
    body.append('registration_product_type', ProductType.sportsbook);
    add('accepted_terms_version', this.initialOptions().terms);
    for (const [name, file] of files) body.append(name, file, file.name);
    return body;
  }

  /**
   * Ends the registration and drops the form first; the success dialog is then shown before the
   * registration dialog is hidden.
   */
  protected openSuccessModal(): void {
    this.registration.finish();
    this.registrationForm.set(undefined);
    this.successModal().show();
    this.registrationModal().hide();
  }

  /**
   * Opens an error dialog, which has its own address. If the page kept the registration's address, a tap on
   * "Rejestracja" in the menu would do nothing.
   */
  private fail(): void {
    this.commonModalService.error({ message: FAILED_CONTACT_SUPPORT });
  }
}

/**
 * Converts a date of birth to the server's format. An invalid date is sent as "Invalid date", so that the server
 * returns its own error message.
 */
function transformDate(text: unknown): string {
  // The year must have four digits after a non-digit, because date-fns also accepts a shorter one
  // for "yyyy". So "01.02.1990" becomes "1990-02-01", while "01.02.90" would be read as the year
  // 90 and is turned down by the pattern. "31.02.1990" fails as a date that doesn't exist.
  const typed = String(text).trim();
  const date = parse(typed, 'dd.MM.yyyy', new Date());
  return isValid(date) && /\D\d{4}$/.test(typed) ? format(date, 'yyyy-MM-dd') : 'Invalid date';
}

import { Component, input } from '@angular/core';
import { FieldMessageComponent } from './field-message.component';
import { FormFieldBase } from './form-field';
import { SERVER_SIDE } from './server-messages';

/**
 * Maximum file size in bytes, as set by the service for each picture of a registration. It is checked here, because a
 * gateway may refuse a larger file with an unreadable error page.
 */
const LARGEST = 9 * 1024 * 1024;
const TOO_LARGE = 'Plik jest za duży: może mieć najwyżej 9 MB.';

/** A form field for a single file. */
@Component({
  selector: 'registration-five-steps-custom-file',
  imports: [FieldMessageComponent],
  template: `
    <div class="qv-field" [class.is-alerted]="isAlerted()">
      <span class="label" [id]="id + '-label'"
        ><span class="qv-cap"><ng-content /></span
      ></span>
      <button
        type="button"
        class="qv-btn"
        [id]="id"
        [disabled]="isDisabled()"
        [attr.aria-labelledby]="id + '-label ' + id"
        [attr.aria-describedby]="messageId"
        (click)="picker.click()"
      >
        @if (file(); as file) {
          <span class="name">(Zmień) {{ file.name }}</span>
        } @else {
          Wybierz plik
        }
        <img class="qv-ico" src="img/icons/upload-white.svg" alt="" />
      </button>
      <input #picker type="file" hidden [name]="name()" (change)="onFileChange(picker)" />
      <field-message [id]="messageId" [control]="control()" />
    </div>
  `,
  styles: `
    .name {
      min-width: 0;
      overflow: hidden;
      text-overflow: ellipsis;
      white-space: nowrap;
    }
    .is-alerted .qv-btn {
      box-shadow: inset 0 0 0 2px var(--qv-down);
    }
  `,
})
export class RegistrationFiveStepsCustomFileComponent extends FormFieldBase {
  readonly accepted = input<RegExp>();
  protected readonly file = () => this.value() as File | null;

  protected onFileChange(picker: HTMLInputElement): void {
    const file = picker.files?.[0] ?? null;
    if (file && file.size > LARGEST) {
      this.control().setValue(null);
      this.control().setErrors({ [SERVER_SIDE]: TOO_LARGE });
    } else if (!file || this.accepted()?.test(file.type) !== false) this.control().setValue(file);
    this.control().markAsDirty();
    // Without this, choosing the same file again wouldn't fire an event.
    picker.value = '';
  }
}

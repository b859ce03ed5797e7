import { Component, ElementRef, inject, input } from '@angular/core';
import { FormControl, FormGroup, Validators } from '@angular/forms';
import { RegistrationFiveStepsCustomDateComponent } from './custom-date.component';
import { RegistrationFiveStepsCustomFileComponent } from './custom-file.component';
import { RegistrationFiveStepsCustomInputComponent } from './custom-input.component';
import { RegistrationFiveStepsCustomRadioComponent } from './custom-radio.component';
import { RegistrationFiveStepsCustomSelectComponent } from './custom-select.component';
import type { SelectOption } from './select-dialog.service';

interface FieldBase {
  /** Name of the field in the request and in the server's messages. */
  name: string;
  label: string;
  value?: unknown;
  isOptional?: boolean;
}

export interface TextField extends FieldBase {
  kind?: 'text';
  type?: 'text' | 'password' | 'tel';
  /** Pattern for the text. Input that doesn't match is undone at once. */
  pattern?: RegExp;
  /**
   * Corrects typed or pasted text, for example by removing blanks. `before` is the field's previous text. The result
   * must not change if it is corrected again.
   */
  tidy?: (text: string, before: string) => string;
  placeholder?: string;
  unit?: string;
  autocomplete?: string;
  inputMode?: 'numeric' | 'decimal' | 'tel' | 'email';
  autocapitalize?: 'words' | 'sentences' | 'characters';
  prefix?: string;
  cursorAtEnd?: boolean;
}
export interface SelectField extends FieldBase {
  kind: 'select';
  title: string;
  options: readonly SelectOption[];
  placeholder?: string;
}
interface RadioField extends FieldBase {
  kind: 'radio';
  options: readonly (SelectOption & { icon?: string })[];
}
interface DateField extends FieldBase {
  kind: 'date';
}
interface FileField extends FieldBase {
  kind: 'file';
  /** Pattern for the file's media type, such as "image/png". The field ignores files of other types. */
  accepted?: RegExp;
}
export type FormField = TextField | SelectField | RadioField | DateField | FileField;

/**
 * Renders a form from a list of fields. The page provides the list and handles the values:
 *
 *     protected readonly fields: FormField[] = [{ name: 'city', label: 'Miasto', autocomplete: 'address-level2' }, …];
 *     protected readonly form = formOf(this.fields);
 *
 *     <form [formGroup]="form" (ngSubmit)="onSubmit()"><form-fields [form]="form" [fields]="fields" /> … </form>
 *     <registration-five-steps-select-modal />   (needed for selects and dates)
 */
@Component({
  selector: 'form-fields',
  imports: [
    RegistrationFiveStepsCustomDateComponent,
    RegistrationFiveStepsCustomFileComponent,
    RegistrationFiveStepsCustomInputComponent,
    RegistrationFiveStepsCustomRadioComponent,
    RegistrationFiveStepsCustomSelectComponent,
  ],
  template: `
    @for (field of fields(); track field.name) {
      @switch (field.kind) {
        @case ('select') {
          <registration-five-steps-custom-select
            [registrationForm]="form()"
            [name]="field.name"
            [title]="field.title"
            [options]="field.options"
            [placeholder]="field.placeholder ?? ''"
            >{{ field.label }}</registration-five-steps-custom-select
          >
        }
        @case ('radio') {
          <registration-five-steps-custom-radio
            [registrationForm]="form()"
            [name]="field.name"
            [options]="field.options"
            >{{ field.label }}</registration-five-steps-custom-radio
          >
        }
        @case ('date') {
          <registration-five-steps-custom-date [registrationForm]="form()" [name]="field.name">{{
            field.label
          }}</registration-five-steps-custom-date>
        }
        @case ('file') {
          <registration-five-steps-custom-file
            [registrationForm]="form()"
            [name]="field.name"
            [accepted]="field.accepted"
            >{{ field.label }}</registration-five-steps-custom-file
          >
        }
        @default {
          <registration-five-steps-custom-input
            [registrationForm]="form()"
            [name]="field.name"
            [type]="field.type ?? 'text'"
            [pattern]="field.pattern"
            [placeholder]="field.placeholder ?? ''"
            [unit]="field.unit ?? ''"
            [autocomplete]="field.autocomplete ?? 'off'"
            [inputMode]="field.inputMode"
            [autocapitalize]="field.autocapitalize ?? 'off'"
            [prefix]="field.prefix ?? ''"
            [cursorAtEnd]="!!field.cursorAtEnd"
            >{{ field.label }}</registration-five-steps-custom-input
          >
        }
      }
    }
  `,
  host: { '(click)': 'keepInSight()', '(window:resize)': 'keepInSight()' },
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--qv-4);
    }
  `,
})
export class FormFieldsComponent {
  readonly form = input.required<FormGroup>();
  readonly fields = input.required<readonly FormField[]>();
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /** Scrolls a field into view together with its label and message. The browser only scrolls to the input itself. */
  protected keepInSight(): void {
    this.element.querySelector('.qv-field:focus-within')?.scrollIntoView({ block: 'nearest' });
  }
}

export function formOf(fields: readonly FormField[]): FormGroup<Record<string, FormControl>> {
  const form = new FormGroup<Record<string, FormControl>>({});
  for (const field of fields) {
    const validators = field.isOptional ? [] : [Validators.required];
    if ('pattern' in field && field.pattern) validators.push(Validators.pattern(field.pattern));
    const empty = field.kind === 'date' || field.kind === 'file' ? null : '';
    const control = new FormControl(field.value ?? empty, validators);
    if ('tidy' in field && field.tidy) keepTidy(control, field.tidy);
    form.addControl(field.name, control);
  }
  return form;
}

function keepTidy(control: FormControl, tidy: NonNullable<TextField['tidy']>): void {
  let before = '';
  control.valueChanges.subscribe((typed: string | null) => {
    const text = tidy(typed ?? '', before);
    before = text;
    if (text !== (typed ?? '')) control.setValue(text);
  });
}

import { Component, ElementRef, inject, input } from '@angular/core';
import { FormControl, FormGroup, Validators } from '@angular/forms';
import { RegistrationFiveStepsCustomDateComponent } from './custom-date.component';
import { RegistrationFiveStepsCustomFileComponent } from './custom-file.component';
import { RegistrationFiveStepsCustomInputComponent } from './custom-input.component';
import { RegistrationFiveStepsCustomRadioComponent } from './custom-radio.component';
import { RegistrationFiveStepsCustomSelectComponent } from './custom-select.component';
import type { SelectOption } from './select-dialog.service';

interface FieldBase {
  /** The name under which the field's value is sent. The server's messages about the field use it, too. */
  name: string;
  label: string;
  /** The field's initial value. */
  value?: unknown;
  isOptional?: boolean;
}

export interface TextField extends FieldBase {
  kind?: 'text';
  type?: 'text' | 'password' | 'tel';
  /** What the value must match; typing that breaks it is undone. */
  pattern?: RegExp;
  /** Tidies up what is typed or pasted. Called with its own result, it must return the same again. */
  tidy?: (text: string, before: string) => string;
  placeholder?: string;
  unit?: string;
  autocomplete?: string;
  inputMode?: 'numeric' | 'decimal' | 'tel' | 'email';
  autocapitalize?: 'words' | 'sentences' | 'characters';
  prefix?: string;
  isContinued?: boolean;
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
  /** Media types of the files that the field takes; the server validates everything else about a file. */
  accepted?: RegExp;
}
export type FormField = TextField | SelectField | RadioField | DateField | FileField;

/**
 * Renders a form from the list of its fields. A screen provides the list and handles the values:
 *
 *     protected readonly fields: FormField[] = [{ name: 'city', label: 'Miasto', autocomplete: 'address-level2' }, …];
 *     protected readonly form = formOf(this.fields);
 *
 *     <form [formGroup]="form" (ngSubmit)="onSubmit()"><form-fields [form]="form" [fields]="fields" /> … </form>
 *     <registration-five-steps-select-modal />   where there are selects or dates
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
            [isContinued]="!!field.isContinued"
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

  /**
   * Scrolls the whole field into view, with its label and message: the browser itself only looks after the line that is
   * typed into.
   */
  protected keepInSight(): void {
    this.element.querySelector('.qv-field:focus-within')?.scrollIntoView({ block: 'nearest' });
  }
}

/** Creates the form for a list of fields. */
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

/*
 * Runs the form fields in a real page component, with the select dialog beside them, and checks
 * the outcome in the form's values and in the DOM. Each test calls `setUp`, which creates a new
 * component and so a new form from the shared field list. Steps that change what is rendered wait
 * for `whenStable` before the next look at the page.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { type FormField, FormFieldsComponent, formOf } from './form-fields.component';
import { pauseForm } from './form-field';
import { RegistrationFiveStepsSelectModalComponent } from './select-modal.component';
import { showServerMessages } from './server-messages';
import { TextFieldTarget } from '../virtual-keyboard/text-field-target';

/**
 * No field is optional, so all five are required. Only the nationality starts with a value, which
 * leaves four invalid fields in a new form.
 */
const fields: FormField[] = [
  { name: 'postal_code', label: 'Kod pocztowy', pattern: /^[0-9]{0,2}(-[0-9]{0,3})*$/ },
  { name: 'telephone', label: 'Telefon', prefix: '+48 ' },
  {
    kind: 'select',
    name: 'nationality',
    label: 'Narodowość',
    title: 'Narodowość',
    value: 'pl',
    options: [
      { id: 'pl', name: 'Polska' },
      { id: 'other', name: 'Inne' },
    ],
  },
  { kind: 'date', name: 'birth_date', label: 'urodziny' },
  { kind: 'file', name: 'front', label: 'Przednia strona dokumentu' },
];

/**
 * The dialog must be on the page: without it, nothing listens when a select asks for its options
 * to be shown.
 */
@Component({
  imports: [FormFieldsComponent, RegistrationFiveStepsSelectModalComponent],
  template: `<form-fields [form]="form" [fields]="fields" /><registration-five-steps-select-modal />`,
})
class Owner {
  readonly fields = fields;
  readonly form = formOf(fields);
}

async function setUp() {
  const fixture = TestBed.createComponent(Owner);
  await fixture.whenStable();
  const element = fixture.nativeElement as HTMLElement;
  // Finds a button by its visible text, which for a select is the chosen option or else the
  // placeholder. The first match wins, so a select is found before an option of the same name in
  // the dialog further down.
  const button = (text: string) =>
    [...element.querySelectorAll('button')].find((one) => one.textContent.trim() === text)!;
  const choose = async (opener: string, option: string) => {
    button(opener).click();
    // The dialog's option buttons exist only after the request has been rendered.
    await fixture.whenStable();
    [...element.querySelectorAll<HTMLElement>('.modal-context button')]
      .find((one) => one.textContent.trim() === option)!
      .click();
    await fixture.whenStable();
  };
  return { fixture, element, form: fixture.componentInstance.form, button, choose };
}

it('undoes typing that breaks the pattern, and puts the caret back', async () => {
  const { element, form } = await setUp();
  const field = element.querySelector<HTMLInputElement>('input[name=postal_code]')!;
  // Imitates the browser's order of events. `beforeinput` must come while the field still has its
  // old text, because that is what gets restored.
  const type = (text: string, caret: number) => {
    field.dispatchEvent(new Event('beforeinput'));
    field.value = text;
    field.setSelectionRange(caret, caret);
    field.dispatchEvent(new Event('input'));
  };
  type('12', 2);
  field.setSelectionRange(1, 1);
  // The caret was at 1 in "12" before this input. "1x2" breaks the pattern, so both the text "12"
  // and the caret position 1 come back.
  type('1x2', 2);
  expect([field.value, field.selectionStart, form.value['postal_code']]).toEqual(['12', 1, '12']);
  // A value set by code fires no input events. The next undo must still return to "12-" and not to
  // the last typed text, "12".
  form.controls['postal_code']!.setValue('12-');
  type('12-a', 4);
  expect(form.value['postal_code']).toBe('12-');
});

it('applies the pattern to the on-screen keyboard, too', async () => {
  const { element, form } = await setUp();
  const keyboard = new TextFieldTarget(element.querySelector<HTMLInputElement>('input[name=postal_code]')!);
  // "90-x" breaks the pattern and goes back to "90-", so the digits that follow complete "90-001".
  for (const sign of '90-x001') keyboard.addChar(sign);
  expect(form.value['postal_code']).toBe('90-001');
});

it('inserts the prefix at the first tap on an empty field', async () => {
  const { element, form } = await setUp();
  const field = element.querySelector<HTMLInputElement>('input[name=telephone]')!;
  field.click();
  expect(form.value['telephone']).toBe('+48 ');
  // A field that already has text keeps it at a tap, even if the text starts with a different
  // prefix.
  form.controls['telephone']!.setValue('+49 1');
  field.click();
  expect(form.value['telephone']).toBe('+49 1');
});

it('takes choices from the shared dialog, and a date once it is complete', async () => {
  const { form, choose } = await setUp();
  await choose('Polska', 'Inne');
  expect(form.value['nationality']).toBe('other');

  const year = String(new Date().getFullYear() - 30);
  await choose('dzień', '7');
  await choose('miesiąc', '2');
  // A day and a month alone leave the control at null.
  expect(form.value['birth_date']).toBeNull();
  await choose('rok', year);
  expect(form.value['birth_date']).toBe(`${year}-02-07`);
  // The day's button now reads "7", so that text opens the list of days again. The 31st of
  // February is passed on unchanged.
  await choose('7', '31');
  expect(form.value['birth_date'], 'the server judges it').toBe(`${year}-02-31`);
});

it('marks invalid fields once the form is submitted, but never while a request runs', async () => {
  const { fixture, element, form } = await setUp();
  const marked = async () => {
    await fixture.whenStable();
    return element.querySelectorAll('.is-alerted').length;
  };
  expect(await marked()).toBe(0);
  form.markAllAsDirty();
  // Postal code, telephone, birth date and document picture are empty. The nationality is valid
  // with "pl".
  expect(await marked()).toBe(4);

  // Disabled before the pause, so `pauseForm` has to remember it and leave it disabled afterwards.
  form.controls['telephone']!.disable();
  const open = pauseForm(form);
  expect(await marked()).toBe(0);
  open();
  expect(form.controls['telephone']!.disabled, 'stays as closed as it was').toBe(true);
  showServerMessages(form, { errors: { front: ['Za duży plik.'], nationality: ['Nieznana.'] } });
  // Four again, but different ones: the disabled telephone no longer counts, and the nationality
  // is now marked because of the server's message.
  expect(await marked()).toBe(4);
  expect(element.textContent).toContain('Za duży plik.');
  expect(element.textContent).toContain('Nieznana.');
});

it('takes no file over 9 MB, and says so at the field', async () => {
  const { fixture, element, form } = await setUp();
  const picker = element.querySelector<HTMLInputElement>('input[name=front]')!;
  const pick = async (size: number) => {
    const file = new File([new Uint8Array(size)], 'przod.jpg');
    // Replaces the input's own `files` property, since a script can't assign a plain array to it.
    // It has to be configurable because every call defines it again.
    Object.defineProperty(picker, 'files', { value: [file], configurable: true });
    picker.dispatchEvent(new Event('change'));
    await fixture.whenStable();
    return { isTaken: form.value['front'] === file, isExplained: element.textContent.includes('najwyżej 9 MB') };
  };
  // The limit itself, 9,437,184 bytes, is still accepted. One byte more is refused.
  const largest = 9 * 1024 * 1024;
  expect(await pick(largest)).toEqual({ isTaken: true, isExplained: false });
  expect(await pick(largest + 1)).toEqual({ isTaken: false, isExplained: true });
  expect(form.value['front'], 'the former picture is not sent in its place').toBeNull();
  expect(await pick(1)).toEqual({ isTaken: true, isExplained: false });
});

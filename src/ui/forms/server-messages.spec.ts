import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { FormControl, FormGroup } from '@angular/forms';
import { FieldMessageComponent } from './field-message.component';
import { serverMessage, showServerMessages } from './server-messages';

const failure = (error: unknown) => new HttpErrorResponse({ status: 400, error });

it('shows the server’s message for a field until it is edited', async () => {
  const form = new FormGroup({ city: new FormControl(''), street: new FormControl('') });
  const view = TestBed.createComponent(FieldMessageComponent);
  view.componentRef.setInput('control', form.controls.city);
  await view.whenStable();

  const errors = { city: ['Podaj miasto', 'Za krótkie'], street: ['Wymagane'], iban: ['Błędny numer.'] };
  expect(showServerMessages(form, failure({ errors, error: 'Popraw dane.' }))).toEqual({
    whole: 'Popraw dane.',
    others: { iban: 'Błędny numer.' },
    rest: 'Popraw dane. Błędny numer.',
  });
  await view.whenStable();
  expect(view.nativeElement.textContent.trim()).toBe('Podaj miasto');
  expect(form.controls.street.getError('serverSide')).toBe('Wymagane');

  form.controls.city.setValue('Łódź');
  await view.whenStable();
  expect(view.nativeElement.textContent.trim()).toBe('');

  showServerMessages(form, { errors: { city: ['Za krótkie', 'Nieznane'] } }, { choose: (texts) => texts.join(',') });
  expect(form.controls.city.getError('serverSide')).toBe('Za krótkie,Nieznane');
  expect(form.controls.street.valid, 'the earlier answer no longer counts').toBe(true);
});

it('shows the server’s `detail` instead of its `error` if the form asks for that', () => {
  const both = failure({ error: 'Popraw dane', detail: 'Konto zablokowane' });
  const form = new FormGroup({});
  expect(showServerMessages(form, both).whole).toBe('Popraw dane');
  expect(showServerMessages(form, both, { isDetailFirst: true }).whole).toBe('Konto zablokowane');
});

it.each([
  [{ error_message: 'Nie' }, 'Nie'],
  [{ detail: 'Nie' }, 'Nie'],
  [{ errors: null, error: { code: 1 } }, undefined],
  ['<html>502</html>', undefined],
  [null, undefined],
  [new ProgressEvent('error'), undefined],
])('finds the message of %o', (body, expected) => expect(serverMessage(failure(body))).toBe(expected));

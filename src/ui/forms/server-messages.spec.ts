import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { FormControl, FormGroup } from '@angular/forms';
import { FieldMessageComponent } from './field-message.component';
import { serverMessage, showServerMessages } from './server-messages';

const failure = (error: unknown) => new HttpErrorResponse({ status: 400, error });

it('shows the words of a field until it is edited', async () => {
  const form = new FormGroup({ city: new FormControl(''), street: new FormControl('') });
  const view = TestBed.createComponent(FieldMessageComponent);
  view.componentRef.setInput('control', form.controls.city);
  await view.whenStable();

  const errors = { city: ['Podaj miasto', 'Za krótkie'], street: ['Wymagane'], unknown: ['x'] };
  expect(showServerMessages(form, failure({ errors, error: 'Popraw dane' }))).toBe('Popraw dane');
  await view.whenStable();
  expect(view.nativeElement.textContent.trim()).toBe('Podaj miasto');
  expect(form.controls.street.getError('serverSide')).toBe('Wymagane');

  form.controls.city.setValue('Łódź');
  await view.whenStable();
  expect(view.nativeElement.textContent.trim()).toBe('');
});

it.each([
  [{ error_message: 'Nie' }, 'Nie'],
  [{ detail: 'Nie' }, 'Nie'],
  [{ errors: null, error: { code: 1 } }, undefined],
  ['<html>502</html>', undefined],
  [null, undefined],
  [new ProgressEvent('error'), undefined],
])('finds the message of %o', (body, expected) => expect(serverMessage(failure(body))).toBe(expected));

import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { ChangePasswordComponent } from './change-password.component';
import { PasswordChangeService } from './password-change.service';

it.each([
  { state: 'refused', left: ['Gracz+2026', 'Nowy+2027', 'Nowy+2027'] },
  // The fields are emptied, because the old password may be invalid by now. Sending it again could lock the account.
  { state: 'unknown', left: ['', '', ''] },
])('a password change whose outcome is $state leaves $left in the form', async ({ state, left }) => {
  const send = async () => ({ state, message: 'Nie.' });
  TestBed.configureTestingModule({
    providers: [provideRouter([]), { provide: PasswordChangeService, useValue: { send } }],
  });
  const view = TestBed.createComponent(ChangePasswordComponent);
  await view.whenStable();
  const page = view.nativeElement as HTMLElement;
  const fields = [...page.querySelectorAll('input')];
  for (const [index, value] of ['Gracz+2026', 'Nowy+2027', 'Nowy+2027'].entries()) {
    fields[index]!.value = value;
    fields[index]!.dispatchEvent(new Event('input'));
  }
  page.querySelector<HTMLButtonElement>('[type=submit]')!.click();
  await view.whenStable();
  expect(page.textContent).toContain('Nie.');
  expect(fields.map(({ value }) => value)).toEqual(left);
});

import { Component, input } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';

export const loginForm = () =>
  new FormGroup({
    login: new FormControl('', { nonNullable: true }),
    password: new FormControl('', { nonNullable: true }),
  });
type LoginForm = ReturnType<typeof loginForm>;

/** The login and password fields. Their names let password managers fill them in and save them. */
@Component({
  selector: 'login-fields',
  imports: [ReactiveFormsModule],
  template: `
    <ng-container [formGroup]="form()">
      <div class="qv-field">
        <label for="login-name"
          ><span class="qv-cap">{{ loginLabel() }}</span></label
        >
        <input
          id="login-name"
          class="qv-input"
          name="username"
          formControlName="login"
          placeholder="Podaj login"
          autocomplete="username"
          autocapitalize="off"
          autocorrect="off"
          spellcheck="false"
          enterkeyhint="next"
          data-wants-focus
          (keydown.enter)="goOn($event, password)"
        />
      </div>
      <div class="qv-field">
        <label for="login-password"
          ><span class="qv-cap">{{ passwordLabel() }}</span></label
        >
        <input
          #password
          id="login-password"
          class="qv-input"
          type="password"
          name="password"
          formControlName="password"
          placeholder="Podaj hasło"
          autocomplete="current-password"
          enterkeyhint="go"
          data-wants-focus
        />
      </div>
    </ng-container>
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--qv-4);
    }
  `,
})
export class LoginFieldsComponent {
  readonly form = input.required<LoginForm>();
  readonly loginLabel = input('Login');
  readonly passwordLabel = input('Hasło');

  /**
   * While the password is empty, Enter in the login field moves on to the password field. Submitting without a password
   * would use up one of three tries. If the login is empty too, Enter does nothing: the user may have opened the dialog
   * with this key, and still be holding it.
   */
  protected goOn(event: Event, password: HTMLInputElement): void {
    if (password.value) return;
    event.preventDefault();
    if (this.form().getRawValue().login) password.focus();
  }
}

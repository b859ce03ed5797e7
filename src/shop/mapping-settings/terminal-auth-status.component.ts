/*
 * Subscribes to the session's login answers and login errors, then asks the session to refresh, so
 * that opening the page gives an up-to-date status. The two streams feed a pair of signals, and
 * the template picks the green or the red banner from whichever is filled. The check for a public
 * key runs apart from the login, and its result appears only in the details of a successful one.
 */
import { Component, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { terminalHost } from '../../native/terminal-host';
import type { TerminalAuthResponse } from '../../records/session.model';
import { AuthorizationService } from '../../session/authorization.service';
import { getErrorMessage } from './error-message';

/** Shows whether the device's last login succeeded. */
@Component({
  selector: 'terminal-auth-status',
  template: `
    @if (answer() || errorMessage()) {
      <section class="qv-group">
        <p class="qv-banner" [class]="answer() ? 'is-done success' : 'is-error error'">
          Status autoryzacji: <b>{{ answer() ? 'Autoryzowany' : 'Nieautoryzowany' }}</b>
        </p>
        @if (answer(); as answer) {
          <div class="columns">
            <div>
              <h3>Lokalizacja</h3>
              <p>Adres: {{ answer.location?.address }}</p>
              <p>Nazwa: {{ answer.location?.name }}</p>
              <p>Agent: {{ answer.location?.agent }}</p>
            </div>
            <div>
              <p>Typ: {{ answer.type }}</p>
              @if (answer.type === 'terminal') {
                <p>Login: {{ answer.login }}</p>
                <p>Token: {{ answer.hasToken }}</p>
              }
              <p>Klucz publiczny: {{ hasPublicKey() }}</p>
            </div>
          </div>
        } @else {
          <p class="text">Błąd: {{ errorMessage() }}</p>
        }
      </section>
    }
  `,
  styleUrl: './status.css',
})
export class TerminalAuthStatusComponent {
  /**
   * An accepted login fills this and empties the error message, while a failed one empties this,
   * so the details of an old login don't stay beside a newer error.
   */
  protected readonly answer = signal<Partial<TerminalAuthResponse> | undefined>(undefined);
  protected readonly errorMessage = signal('');
  /**
   * Stays false until the host has answered, and also where the host offers no such key.
   */
  protected readonly hasPublicKey = signal(false);

  constructor() {
    const session = inject(AuthorizationService);
    session.terminalAuthResponse$.pipe(takeUntilDestroyed()).subscribe((answer) => {
      // An empty emission means there is no result yet, so it leaves the shown status as it is.
      if (!answer) return;
      this.answer.set(answer);
      this.errorMessage.set('');
    });
    session.terminalAuthErrorResponse$.pipe(takeUntilDestroyed()).subscribe((error) => {
      if (!error) return;
      this.answer.set(undefined);
      if (error.detail) this.errorMessage.set(getErrorMessage(error.detail));
    });
    // This comes after both subscriptions, so that an answer that arrives at once isn't missed.
    session.refreshSession(true);
    // The host's method is optional. Without it the promise resolves to undefined and the flag
    // becomes false. Wrapping the call also accepts a key that is returned directly.
    void Promise.resolve(terminalHost.TerminalGetMoneyDepositPublicKey?.()).then((key) => this.hasPublicKey.set(!!key));
  }
}

/*
 * Listens to the session's user information and its errors, and turns the latest of them into one
 * banner. It requests nothing itself, so the banner stays hidden until one of the two streams has
 * delivered something. Each subscription clears the other's signal, which keeps an answer and an
 * error from showing together.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { GetInfoStatus } from '../../records/account.enums';
import type { UserApiError, UserInfo } from '../../records/session.model';
import { AuthorizationService } from '../../session/authorization.service';

/** Shows whether somebody is logged in on this device. */
@Component({
  selector: 'terminal-login-status',
  template: `
    @if (answer() || error()) {
      <section class="qv-group">
        <p class="qv-banner" [class]="error() ? 'is-error error' : isOut() ? 'success yellow' : 'is-done success'">
          Status logowania: <b>{{ word() }}</b>
        </p>
        @if (error()?.detail; as detail) {
          <p class="text">Błąd: {{ detail }}</p>
        }
      </section>
    }
  `,
  styleUrl: './status.css',
})
export class TerminalLoginStatusComponent {
  protected readonly answer = signal<UserInfo | undefined>(undefined);
  protected readonly error = signal<UserApiError | undefined>(undefined);
  /**
   * Being logged out is a regular answer, not an error, so the banner is yellow instead of red.
   */
  protected readonly isOut = computed(() => this.answer()?.status === GetInfoStatus.NOT_LOGGED);
  protected readonly word = computed(() => {
    // An error counts as logged out too. With a status that is neither LOGGED nor NOT_LOGGED, the
    // word stays empty.
    if (this.error() || this.isOut()) return 'niezalogowany';
    return this.answer()?.status === GetInfoStatus.LOGGED ? 'Zalogowany' : '';
  });

  constructor() {
    const { infoResponseSubject$, infoErrorResponseSubject$ } = inject(AuthorizationService);
    infoResponseSubject$.pipe(takeUntilDestroyed()).subscribe((answer) => {
      // Empty emissions are skipped, otherwise they would wipe the status that is already shown.
      if (!answer) return;
      this.answer.set(answer);
      this.error.set(undefined);
    });
    infoErrorResponseSubject$.pipe(takeUntilDestroyed()).subscribe((error) => {
      if (!error) return;
      this.answer.set(undefined);
      this.error.set(error);
    });
  }
}

import { Component, DestroyRef, Injector, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { concatMap, takeUntil } from 'rxjs';
import { type SnackMessage, SnackbarService } from '../../core/messages/snackbar.service';
import { CONNECTION_PROBLEM } from '../../core/requests/loaded';

const LOAD_DELAY = 5000;

/** The code that shows notices is loaded later: the start page does without it. */
const loadNotice = () => Promise.all([import('@angular/material/snack-bar'), import('./ui-error-snack.component')]);

/** Shows what services send to `SnackbarService`; listens for the app's whole life. */
@Component({
  selector: 'snackbar-host',
  template: `
    @if (isCutOff()) {
      <p class="qv-snack" role="alert">{{ connectionProblem }}</p>
    }
  `,
  styles: `
    /* This line reports a lost connection when the code that shows notices is missing. Nothing moves the line away from
       buttons, so it appears where there are few, and takes no taps. */
    p {
      position: fixed;
      z-index: var(--qv-z-snack);
      inset: 3.75rem var(--qv-2) auto;
      pointer-events: none;
    }
  `,
})
export class SnackbarHostComponent {
  static readonly DURATION = 10_000;
  private readonly injector = inject(Injector);
  private readonly snackbar = inject(SnackbarService);
  protected readonly connectionProblem = CONNECTION_PROBLEM;
  /**
   * True when the code that shows notices couldn't be loaded. The player then reads that there is a problem with the
   * connection.
   */
  protected readonly isCutOff = signal(false);
  private hiding?: ReturnType<typeof setTimeout>;

  constructor() {
    this.snackbar
      .getMessage()
      .pipe(
        concatMap((message) => this.openSnackBar(message).catch(() => this.tellOfConnection())),
        takeUntilDestroyed(),
      )
      .subscribe();
    // The notices' code is loaded before the first message, as that one often reports a lost connection.
    const early = setTimeout(() => void loadNotice().catch(() => undefined), LOAD_DELAY);
    inject(DestroyRef).onDestroy(() => clearTimeout(early));
  }

  async openSnackBar(message: SnackMessage): Promise<void> {
    const [{ MatSnackBar }, { UiErrorSnackComponent }] = await loadNotice();
    const { componentType = UiErrorSnackComponent, duration = SnackbarHostComponent.DURATION, until } = message;
    if (until?.aborted) return;
    const snack = this.injector.get(MatSnackBar).openFromComponent(componentType, {
      duration: until ? 0 : duration,
      data: message,
      panelClass: 'snack-panel',
    });
    until?.addEventListener('abort', () => snack.dismiss());
    this.snackbar.cleared$.pipe(takeUntil(snack.afterDismissed())).subscribe(() => snack.dismiss());
  }

  private tellOfConnection(): void {
    this.isCutOff.set(true);
    clearTimeout(this.hiding);
    this.hiding = setTimeout(() => this.isCutOff.set(false), SnackbarHostComponent.DURATION);
  }
}

import { Component, DestroyRef, Injector, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { concatMap, takeUntil } from 'rxjs';
import { type SnackMessage, SnackbarService } from '../../core/messages/snackbar.service';
import { CONNECTION_PROBLEM } from '../../core/requests/loaded';

const LOAD_DELAY = 5000;

/** Loads the code that shows messages. The start page doesn't need it, so it is loaded separately. */
const loadNotice = () => Promise.all([import('@angular/material/snack-bar'), import('./ui-error-snack.component')]);

/** Shows the messages that services send to `SnackbarService`. */
@Component({
  selector: 'snackbar-host',
  template: `
    @if (isCutOff()) {
      <p class="qv-snack" role="alert">{{ connectionProblem }}</p>
    }
  `,
  styles: `
    /* This message is near the top of the screen, because the important buttons are near the bottom. If the message
       does cover a button, the button can still be tapped. */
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
  /** True if the code that shows messages couldn't be loaded. The template then reports a lost connection. */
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
    // Loads the code for messages before it is needed. The first message often reports a lost connection, and without a
    // connection the code can't be loaded.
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

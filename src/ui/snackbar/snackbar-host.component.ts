import { Component, DestroyRef, Injector, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { concatMap } from 'rxjs';
import { type SnackMessage, SnackbarService } from '../../core/messages/snackbar.service';

const LOAD_DELAY = 5000;

/** The start page does without the notice's code. */
const loadNotice = () => Promise.all([import('@angular/material/snack-bar'), import('./ui-error-snack.component')]);

/** Shows what services send to `SnackbarService`; listens for the app's whole life. */
@Component({ selector: 'snackbar-host', template: '' })
export class SnackbarHostComponent {
  static readonly DURATION = 10_000;
  private readonly injector = inject(Injector);

  constructor() {
    inject(SnackbarService)
      .getMessage()
      .pipe(
        // A notice whose code can't be loaded must not silence the later ones.
        concatMap((message) => this.openSnackBar(message).catch(() => undefined)),
        takeUntilDestroyed(),
      )
      .subscribe();
    // Not only with the first message: that one often tells of a lost connection.
    const early = setTimeout(() => void loadNotice().catch(() => undefined), LOAD_DELAY);
    inject(DestroyRef).onDestroy(() => clearTimeout(early));
  }

  async openSnackBar(message: SnackMessage): Promise<void> {
    const [{ MatSnackBar }, { UiErrorSnackComponent }] = await loadNotice();
    this.injector.get(MatSnackBar).openFromComponent(message.componentType ?? UiErrorSnackComponent, {
      duration: SnackbarHostComponent.DURATION,
      data: message,
      panelClass: 'snack-panel',
    });
  }
}

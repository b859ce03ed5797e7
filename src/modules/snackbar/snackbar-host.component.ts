import { Component, Injector, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { concatMap } from 'rxjs';
import { type SnackMessage, SnackbarService } from '../core/messages/snackbar.service';

/** Shows what services send to `SnackbarService`; listens for the app's whole life. */
@Component({ selector: 'snackbar-host', template: '' })
export class SnackbarHostComponent {
  static readonly DURATION = 10_000;
  private readonly injector = inject(Injector);

  constructor() {
    inject(SnackbarService)
      .getMessage()
      .pipe(
        concatMap((message) => this.openSnackBar(message)),
        takeUntilDestroyed(),
      )
      .subscribe();
  }

  /** Loaded at the first message: the start page does without the notice's code. */
  async openSnackBar(message: SnackMessage): Promise<void> {
    const [{ MatSnackBar }, { UiErrorSnackComponent }] = await Promise.all([
      import('@angular/material/snack-bar'),
      import('./ui-error-snack.component'),
    ]);
    this.injector.get(MatSnackBar).openFromComponent(message.componentType ?? UiErrorSnackComponent, {
      duration: SnackbarHostComponent.DURATION,
      data: message,
      panelClass: 'snack-panel',
    });
  }
}

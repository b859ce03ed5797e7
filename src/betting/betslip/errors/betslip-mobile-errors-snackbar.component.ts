import { Component, Injector, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { filter } from 'rxjs';
import { eError } from '../../../records/betslip.enums';
import { MAXIMUM_SELECTIONS_TEXT } from './betslip-errors-list.component';
import { ErrorsService } from './errors.service';

/** Tells of a refused selection also while the betslip is closed. */
@Component({ selector: 'betslip-mobile-errors-snackbar', template: '' })
export class BetslipMobileErrorsSnackbarComponent {
  static readonly SNACKBAR_DURATION = 3_000;
  private readonly injector = inject(Injector);

  constructor() {
    inject(ErrorsService)
      .errorInvoked.pipe(
        filter(({ id }) => id === eError.MaximumSelectionsNumber),
        takeUntilDestroyed(),
      )
      .subscribe(() => void this.show());
  }

  private async show(): Promise<void> {
    const { MatSnackBar } = await import('@angular/material/snack-bar');
    this.injector.get(MatSnackBar).open(MAXIMUM_SELECTIONS_TEXT, undefined, {
      duration: BetslipMobileErrorsSnackbarComponent.SNACKBAR_DURATION,
      panelClass: 'snack-panel',
    });
  }
}

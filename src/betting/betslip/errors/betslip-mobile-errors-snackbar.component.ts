import { Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { filter } from 'rxjs';
import { SnackbarService } from '../../../core/messages/snackbar.service';
import { eError } from '../../../records/betslip.enums';
import { ToggleService } from '../toggle.service';
import { MAXIMUM_SELECTIONS_TEXT } from './betslip-errors-list.component';
import { ErrorsService } from './errors.service';

/** Shows a message if the player picks too many selections while the betslip is closed. */
@Component({ selector: 'betslip-mobile-errors-snackbar', template: '' })
export class BetslipMobileErrorsSnackbarComponent {
  static readonly SNACKBAR_DURATION = 3_000;

  constructor() {
    const snackbar = inject(SnackbarService);
    const toggleService = inject(ToggleService);
    const duration = BetslipMobileErrorsSnackbarComponent.SNACKBAR_DURATION;
    inject(ErrorsService)
      .errorInvoked.pipe(
        // If the betslip is open, it shows a banner of its own, so this message isn't needed.
        filter(({ id }) => id === eError.MaximumSelectionsNumber && !toggleService.betslipActive),
        takeUntilDestroyed(),
      )
      .subscribe(() => snackbar.show({ content: MAXIMUM_SELECTIONS_TEXT, duration }));
  }
}

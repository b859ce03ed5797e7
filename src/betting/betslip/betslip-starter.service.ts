import { Service, inject, injectAsync, onIdle } from '@angular/core';
import { LocalStorageNamespace, LocalStorageService } from '../../core/device/local-storage.service';
import { SnackContentEnum, SnackbarService } from '../../core/messages/snackbar.service';
import { PickedSelections } from '../../offer/odds/picked-selections';
import type { BetslipSelection } from '../../offer/odds/betslip-selection.model';

/**
 * All of the betslip that the start page carries: what was on it before, for odds buttons and the counter, and the ear
 * for their taps. The rest comes when the app has nothing else to do, or with the first tap.
 */
@Service()
export class BetslipStarter {
  private readonly picked = inject(PickedSelections);
  private readonly snackbarService = inject(SnackbarService);
  private readonly betslip = injectAsync(
    () => import('./services/bets/betslip.service').then(({ BetslipService }) => BetslipService),
    { prefetch: onIdle },
  );

  constructor() {
    const store = inject(LocalStorageService);
    store.initialize(LocalStorageNamespace.BETSLIP);
    const stored = store.getValue<{ selection?: { id: number } }[]>(LocalStorageNamespace.BETSLIP, 'bets');
    if (Array.isArray(stored)) this.picked.ids.next(new Set(stored.flatMap((bet) => bet?.selection?.id ?? [])));
    this.picked.addSelection.subscribe((tapped) => void this.pass(tapped));
  }

  private async pass(tapped: BetslipSelection): Promise<void> {
    try {
      (await this.betslip()).addNewSelection(tapped);
    } catch {
      this.snackbarService.show({ content: SnackContentEnum.CONNECTION_PROBLEM });
    }
  }
}

import { Injector, Service, inject, runInInjectionContext } from '@angular/core';
import { LocalStorageNamespace, LocalStorageService } from '../../core/device/local-storage.service';
import { FirstOdds } from '../../core/page/first-odds.service';
import { lazyCode } from '../../core/page/lazy-code';
import { PickedSelections } from '../../offer/odds/picked-selections';
import type { BetslipSelection } from '../../offer/odds/betslip-selection.model';

/**
 * All of the betslip that the start page carries: what was on it before, for odds buttons and the counter, and the ear
 * for their taps. The rest comes when the app has nothing else to do, or with the first tap.
 */
@Service()
export class BetslipStarter {
  private readonly picked = inject(PickedSelections);
  private readonly injector = inject(Injector);
  private readonly firstOdds = inject(FirstOdds);
  private readonly betslip = this.firstOdds
    .turnOf('services')
    .then(() =>
      runInInjectionContext(this.injector, () =>
        lazyCode(() => import('./services/bets/betslip.service').then((m) => m.BetslipService)),
      ),
    );

  constructor() {
    const store = inject(LocalStorageService);
    store.initialize(LocalStorageNamespace.BETSLIP);
    const stored = store.getValue<{ selection?: { id: number } }[]>(LocalStorageNamespace.BETSLIP, 'bets');
    if (Array.isArray(stored)) this.picked.ids.next(new Set(stored.flatMap((bet) => bet?.selection?.id ?? [])));
    this.picked.addSelection.subscribe((tapped) => void this.pass(tapped));
    void this.firstOdds.idle.then(async () => (await this.betslip).prepare());
  }

  private async pass(tapped: BetslipSelection): Promise<void> {
    const betslip = await (await this.betslip).want();
    if (betslip) this.injector.get(betslip).addNewSelection(tapped);
  }
}

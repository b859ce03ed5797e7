import { Injector, Service, inject, runInInjectionContext } from '@angular/core';
import { filter } from 'rxjs';
import { LocalStorageNamespace, LocalStorageService } from '../../core/device/local-storage.service';
import { FirstOdds } from '../../core/page/first-odds.service';
import { lazyCode } from '../../core/page/lazy-code';
import { PickedSelections } from '../../offer/odds/picked-selections';
import type { BetslipSelection } from '../../offer/odds/betslip-selection.model';
import { BetslipPlayer } from './betslip-player.service';

const { BETSLIP } = LocalStorageNamespace;

/**
 * The part of the betslip that is loaded with the start page: it highlights the picked odds and handles taps on odds.
 * The rest is loaded when the app is idle, or after the first tap.
 */
@Service()
export class BetslipStarter {
  private readonly picked = inject(PickedSelections);
  private readonly store = inject(LocalStorageService);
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
    inject(BetslipPlayer);
    this.store.initialize(BETSLIP);
    this.showStored();
    this.store.replaced.pipe(filter((store) => store === BETSLIP)).subscribe(() => this.showStored());
    this.picked.addSelection.subscribe((tapped) => void this.pass(tapped));
    void this.firstOdds.idle.then(async () => (await this.betslip).prepare());
  }

  private showStored(): void {
    const stored = this.store.getValue<{ selection?: { id: number } }[]>(BETSLIP, 'bets');
    const bets = Array.isArray(stored) ? stored : [];
    this.picked.ids.next(new Set(bets.flatMap((bet) => bet?.selection?.id ?? [])));
  }

  private async pass(tapped: BetslipSelection): Promise<void> {
    const betslip = await (await this.betslip).loadForTap();
    if (betslip) this.injector.get(betslip).addNewSelection(tapped);
  }
}

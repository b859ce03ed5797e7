import { Service, inject } from '@angular/core';
import { StakePipe } from '../../../ui/pipes/stake.pipe';
import { Type } from '../../../records/betslip.enums';
import type { BetslipBet } from '../services/bets/betslip-bet';
import { BetsService } from '../services/bets/bets.service';
import { BetslipSettingsService } from '../services/money/betslip-settings.service';
import { TypeCombiService } from '../services/types/type-combi.service';
import { type BetslipSystem, TypeSystemService } from '../services/types/type-system.service';
import { TypeService } from '../services/types/type.service';

export interface StakeWarnings {
  readonly possibleWinBelowStake: boolean;
  readonly underMinimumStake: boolean;
  readonly limitExceed: boolean;
  /** Highest allowed stake. */
  readonly limit: number;
}

/**
 * If `isMulti` is true, the warnings are about several stakes. Each warning is then true if it applies to at least one
 * of these stakes.
 */
export type SummaryWarnings = StakeWarnings & { readonly isMulti: boolean };
type ShownWarnings = StakeWarnings & Partial<SummaryWarnings>;

export const NO_WARNINGS: StakeWarnings = {
  possibleWinBelowStake: false,
  underMinimumStake: false,
  limitExceed: false,
  limit: 0,
};

/** Collects the warnings about a stake and turns them into messages. */
@Service()
export class StakeWarningsService {
  private readonly bets = inject(BetsService);
  private readonly combi = inject(TypeCombiService);
  private readonly settingsService = inject(BetslipSettingsService);
  private readonly system = inject(TypeSystemService);
  private readonly typeService = inject(TypeService);

  ofBet(bet: BetslipBet): StakeWarnings {
    return {
      possibleWinBelowStake: this.bets.isBetPossibleWinBelowStake(bet),
      underMinimumStake: this.bets.isBetUnderMinimumStake(bet),
      limitExceed: this.bets.isBetLimitExceed(bet),
      limit: bet.selection.limit ?? 0,
    };
  }

  ofSystem(system: BetslipSystem): StakeWarnings {
    if (!(system.stakePerBet > 0)) return NO_WARNINGS;
    return {
      possibleWinBelowStake: this.system.isPossibleWinBelowStake(system),
      underMinimumStake: this.system.isUnderMinimumStake(system),
      limitExceed: this.system.isLimitExceed(system),
      limit: system.limit,
    };
  }

  ofCombi(): StakeWarnings {
    return {
      possibleWinBelowStake: this.combi.isPossibleWinBelowStake(),
      underMinimumStake: this.combi.isUnderMinimumStake(),
      limitExceed: this.combi.isLimitExceed(),
      limit: this.combi.limit(),
    };
  }

  /** Warnings about the stake fields in the summary, which apply to the whole betslip. */
  ofSummary(): SummaryWarnings {
    switch (this.typeService.activeType()) {
      case Type.Single: {
        const bets = this.bets.bets();
        const [only] = bets;
        if (only && bets.length === 1) return { ...this.ofBet(only), isMulti: false };
        return someOf(this.bets.getActiveBets().map((bet) => this.ofBet(bet)));
      }
      case Type.Combi:
        return { ...this.ofCombi(), isMulti: false };
      case Type.System:
        return someOf(this.system.playedSystems().map((system) => this.ofSystem(system)));
    }
  }

  textsOf(
    { possibleWinBelowStake, underMinimumStake, limitExceed, limit, isMulti }: ShownWarnings,
    fullStop = true,
  ): string[] {
    const money = (amount: number) => new StakePipe().transform(amount, this.settingsService.getCurrency() ?? '');
    const minimum = money(this.settingsService.getMinimumStake() ?? 0);
    const texts = isMulti
      ? [
          possibleWinBelowStake && 'Możliwa wygrana dla jednej selekcji jest niższa od stawki',
          underMinimumStake && `Minimalna dozwolona stawka dla selekcji to ${minimum}`,
          limitExceed && 'Maksymalna dozwolona stawka dla jednej z selekcji to',
        ]
      : [
          possibleWinBelowStake && `Możliwa wygrana jest niższa od stawki${fullStop ? '.' : ''}`,
          underMinimumStake && `Minimalna stawka to ${minimum}`,
          limitExceed && `Maksymalna stawka to ${money(limit)}`,
        ];
    return texts.filter((text) => text !== false);
  }
}

const someOf = (all: readonly StakeWarnings[]): SummaryWarnings => ({
  possibleWinBelowStake: all.some((one) => one.possibleWinBelowStake),
  underMinimumStake: all.some((one) => one.underMinimumStake),
  limitExceed: all.some((one) => one.limitExceed),
  limit: 0,
  isMulti: true,
});

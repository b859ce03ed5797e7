import { Service, effect, inject, untracked } from '@angular/core';
import type { MyBet, SystemData } from '../../../../records/my-bet.model';
import { AuthorizationService } from '../../../../session/authorization.service';
import { DisplayLink } from '../../../../session/ports';
import { uniqueBetItems } from '../../../coupon/coupon';
import { getSystemDataTypes } from '../../../coupon/system-data';
import type { BetslipBet } from '../bets/betslip-bet';
import { BetsService } from '../bets/bets.service';
import { TypeService } from '../types/type.service';
import { PlaceBetService } from './place-bet.service';
import { BetPlacements } from './bet-placements.service';

/**
 * Shows the cashier's betslip on the customer's display. After a bet has been placed, the display shows its coupon
 * until the cashier closes the message that the bet was accepted.
 */
@Service()
export class CustomerDisplay {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly bets = inject(BetsService);
  private readonly display = inject(DisplayLink);
  private readonly placeBetService = inject(PlaceBetService);
  private readonly typeService = inject(TypeService);
  private readonly placements = inject(BetPlacements);

  constructor() {
    this.bets.betsChanged.subscribe(() => this.update());
    // `betsChanged` isn't emitted when odds or stakes change, or when the cashier closes the result of a bet. This
    // effect handles these changes.
    effect(() => {
      const { totalStake, possMaxWinnings } = this.typeService.activeMoney();
      totalStake();
      possMaxWinnings();
      this.placements.result();
      if (this.bets.bets().length > 0) untracked(() => this.update());
    });
  }

  private update(): void {
    if (!this.authorizationService.isLoggedInAsMerchant()) return;
    const bets = this.bets.bets();
    const result = this.placements.result();
    const summary =
      result?.state === 'placed'
        ? placedSummary(result.coupon)
        : { ...this.placeBetService.getCouponData(this.typeService.activeType()), bets: bets.map(summaryBet) };
    const { min, max } = summary.possibleWinnings;
    // A single bet has only one possible win, so the display shows no minimum.
    const couponData = { ...summary, possibleWinnings: { min: min < max ? min : 0, max } };
    this.display.send(
      JSON.stringify(bets.length > 0 ? { action: 'couponSummary', data: { couponData } } : { action: 'video' }),
    );
  }
}

const summaryBet = ({ isBanker, isSuspended, match, market, selection, stake }: BetslipBet): object => ({
  isBanker,
  isSuspended,
  match: {
    participants: match.participants,
    stats: match.stats,
    isLive: match.isLive,
    sportsGroups: match.sportsGroups,
  },
  market: { name: market.name },
  selection: { name: selection.name, rate: selection.rate },
  stake,
});

/** Describes a placed coupon for the display, with the odds at which it was placed. */
const placedSummary = (coupon: MyBet) => ({
  type: coupon.type,
  currency: coupon.currency,
  totalStake: coupon.totalStake,
  possibleWinnings: coupon.possibleWinnings,
  ...(coupon.type === 'combi' && { totalRate: coupon.totalRate }),
  ...(coupon.type === 'system' && {
    systemData: { types: getSystemDataTypes(coupon), numberOfBets: coupon.bets.length } satisfies SystemData,
  }),
  bets: uniqueBetItems(coupon.bets).map(({ item: { isBanker, match, selection, rate }, bet }) => ({
    isBanker,
    match: { participants: { home: match.name }, sportsGroups: match.sportsGroups },
    market: selection.market,
    selection: { name: selection.name, rate },
    stake: bet.stake.gross,
  })),
});

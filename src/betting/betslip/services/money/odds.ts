import { type RateType, rateFormat } from '../../../../records/betslip.enums';
import { Fraction } from '../../../../core/money/fraction';
import type { Rate } from '../../../../records/market.model';
import { roundStake } from '../../../../core/money/money';
import type { BetslipBet } from '../bets/betslip-bet';

/** Amount that a stake of 1 pays if the bet wins. NaN if the odds are missing. */
export const multiplierOf = (rate: Rate | undefined, format: RateType | undefined): number => {
  if (!rate || !format) return NaN;
  return format === rateFormat.decimal ? Number(rate.decimal) : new Fraction(rate.fractional).add('1').toDecimal();
};

export const productOfOdds = (bets: readonly BetslipBet[], format: RateType | undefined): number =>
  bets.reduce((product, bet) => product * multiplierOf(bet.selection.rate, format), 1);

/** Total odds of a combination without its suspended bets. They are rounded like the sportsbook's. */
export const calculateTotalOdds = (bets: readonly BetslipBet[]): { decimal: number; fractional: string } => {
  const openBets = bets.filter((bet) => !bet.isSuspended);
  return {
    decimal: roundStake(productOfOdds(openBets, rateFormat.decimal)),
    fractional: openBets
      .reduce(
        (product, bet) => product.multiple(new Fraction(bet.selection.rate.fractional).add('1')),
        new Fraction('1/1'),
      )
      .toString(),
  };
};

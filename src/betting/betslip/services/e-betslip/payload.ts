import { Type } from '../../../../records/betslip.enums';
import type { StoredBetslipBet } from '../bets/stored-bets';

interface StoredSystem {
  numberOfWinBets: number;
  selected: boolean;
  stakePerBet: number;
}

/** The fields that an e-coupon and the betslip in the local storage have in common. */
export interface BetslipRecord {
  activeType?: Type;
  bets?: StoredBetslipBet[];
  'type-combi'?: { totalStake: number };
  'type-system'?: { systems: StoredSystem[] };
  [rest: string]: unknown;
}

const START = '?betslip=';
const NAMES_BY_TYPE = ['single', 'combi', 'system'] as const;

/**
 * Writes an e-coupon as a short text, such as `?betslip=combi,10+123,1.5+456,2.1`. This is a combination with a stake
 * of 10, followed by the id and odds of each selection.
 */
export function writePayload(record: BetslipRecord): string {
  const type = record.activeType ?? Type.Single;
  const bets = (record.bets ?? []).map(({ selection, stake, isBanker }) => {
    const odds = selection.rate?.decimal;
    if (type === Type.Single) return [selection.id, stake ?? 0, odds];
    return [type === Type.System && isBanker ? `B${selection.id}` : selection.id, odds];
  });
  const head = [NAMES_BY_TYPE[type], ...stakesOf(type, record)];
  return START + [head, ...bets].map((fields) => fields.join(',')).join('+');
}

function stakesOf(type: Type, record: BetslipRecord): number[] {
  if (type === Type.Combi) return [record['type-combi']?.totalStake ?? 0].filter(Boolean);
  if (type === Type.Single) return [];
  return (record['type-system']?.systems ?? [])
    .filter(({ selected }) => selected)
    .flatMap(({ numberOfWinBets, stakePerBet }) => [numberOfWinBets, stakePerBet]);
}

/**
 * Reads the short text of an e-coupon. The text contains no matches or markets, so the selections must still be looked
 * up in the offer.
 */
export function readPayload(payload: string): BetslipRecord & { bets: StoredBetslipBet[] } {
  const [head = '', ...texts] = payload.replace(START, '').split('+');
  const [word, ...stakes] = head.split(',');
  const type = Math.max(0, NAMES_BY_TYPE.indexOf(word as (typeof NAMES_BY_TYPE)[number])) as Type;
  const bets = texts.map((text): StoredBetslipBet => {
    const [id = '', ...rest] = text.split(',');
    const [stake, decimal] = word === 'single' ? rest : ['0', ...rest];
    return {
      selection: { id: Number(id.replace('B', '')), rate: { decimal } },
      stake: Number(stake) || 0,
      isBanker: id.startsWith('B'),
      market: { matchId: null },
    };
  });
  return {
    activeType: type,
    bets,
    'type-combi': { totalStake: type === Type.Combi ? Number(stakes[0]) || 0 : 0 },
    'type-system': { systems: type === Type.System ? readSystems(stakes, bets.length) : [] },
  };
}

/** `stakes` contains pairs of numbers: the size of the combinations, then the stake for each of them. */
function readSystems(stakes: readonly string[], count: number): StoredSystem[] {
  return Array.from({ length: count }, (_, index) => {
    const at = stakes.findIndex((text, place) => place % 2 === 0 && Number(text) === index + 1);
    return { numberOfWinBets: index + 1, selected: at >= 0, stakePerBet: Number(at >= 0 && stakes[at + 1]) || 0 };
  });
}

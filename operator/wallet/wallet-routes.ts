import type { FastifyInstance } from 'fastify';
import type { BalanceInfo } from '../../src/records/session.model.ts';
import { type Account, AccountKind } from '../accounts/account.ts';
import type { Session } from '../accounts/sessions.ts';
import type { ServerContext, Service } from '../server-context.ts';
import { registerBonuses } from './bonus-routes.ts';
import { winBonusOf } from './bonuses.ts';
import { fromWallet, registerLimits } from './limit-routes.ts';
import { LimitPeriod, LimitType } from './limits.ts';
import { fromGrosz } from './money.ts';

const HOUR = 60 * 60 * 1000;

export const wallet: Service = { base: '/wallet-api', register: registerWallet };

function registerWallet(app: FastifyInstance, server: ServerContext): void {
  const { clock, switches, sessions } = server;
  app.get('/api/user/get-balance/', (request) => {
    const session = sessions.loggedIn(request);
    const { account } = session;
    const now = clock.now();
    const bonus = fromGrosz(winBonusOf(account, now)?.money ?? 0);
    return {
      balance: fromGrosz(account.ledger.balance),
      bonus_balance: bonus,
      real_part: 0,
      bonus_part: bonus,
      currency: 'PLN',
      points: 0,
      cash_used_in_session: fromGrosz(session.staked),
      ...notices(session, now, switches.limitsWithRealityCheck),
    } satisfies BalanceInfo;
  });

  registerLimits(app, server);
  registerBonuses(app, server);
}

/**
 * Notices that are sent together with the player's balance, because a response may get lost. The reality check is
 * repeated without changes until the login ends, and the app shows it once. Raised limits are repeated until the player
 * has confirmed or refused them.
 */
function notices(
  session: Session & { account: Account },
  now: number,
  together: boolean,
): Pick<BalanceInfo, 'confirm_limits' | 'reality_check'> {
  const { account } = session;
  if (account.kind !== AccountKind.Player || Object.values(account.due).some(Boolean)) return {};
  if (account.pendingNotices[0] === 'raises') {
    account.pendingNotices.shift();
    account.limits.offerRaise(LimitType.Deposit, LimitPeriod.Month, now);
    account.limits.offerRaise(LimitType.Wager, LimitPeriod.Month, now);
  }
  const raises = account.limits.toConfirm(now);
  const confirm_limits = raises.map(({ type, future }) => ({
    pk: future.id,
    type: typeNames[type],
    period: periodNames[future.period],
    value: fromWallet(type, future.value, 60),
  }));

  const isDue = account.pendingNotices[0] === 'reality-check' || now - session.loggedInAt >= HOUR;
  if (!session.realityCheck && isDue && (raises.length === 0 || together)) {
    if (account.pendingNotices[0] === 'reality-check') account.pendingNotices.shift();
    const stakes = -account.ledger.since(session.loggedInAt, 'stake');
    const wins = account.ledger.since(session.loggedInAt, 'win', 'refund', 'early-payout');
    session.realityCheck = {
      played_hours: Math.floor((now - session.loggedInAt) / HOUR),
      bets: fromGrosz(stakes).toFixed(2),
      wins: fromGrosz(wins).toFixed(2),
      sum: fromGrosz(wins - stakes).toFixed(2),
    };
  }
  return {
    ...(session.realityCheck && { reality_check: session.realityCheck }),
    ...(raises.length > 0 && { confirm_limits }),
  };
}

const typeNames: Record<LimitType, string> = {
  deposit: 'Wpłaty',
  wager: 'Stawki',
  lost: 'Straty',
  game_session_time: 'Czas gry',
};
const periodNames: Record<LimitPeriod, string> = { D: 'Dzień', W: 'Tydzień', M: 'Miesiąc' };

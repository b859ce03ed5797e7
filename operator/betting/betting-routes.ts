import type { FastifyInstance, FastifyRequest } from 'fastify';
import type { SelectionsPlace } from '../../src/records/betslip-answers.model.ts';
import type { MyBet } from '../../src/records/my-bet.model.ts';
import type { ClientRecord } from '../../src/records/system-settings.model.ts';
import { SelectionStatus } from '../../src/records/selection-status.ts';
import { AccountKind, OddsPolicy, listedSince } from '../accounts/account.ts';
import { fields, refuse, text } from '../accounts/requests.ts';
import { isAtTill } from '../accounts/sessions.ts';
import { voucherAddress } from '../cash/voucher-address.ts';
import type { ServerContext, Service } from '../server-context.ts';
import { paymentsOf } from '../payments/payments.ts';
import { idsOf, momentOf, type Query, textOf } from '../query.ts';
import { ranged } from '../range.ts';
import { terminalOf } from '../terminal/terminal-routes.ts';
import { winBonusOf } from '../wallet/bonuses.ts';
import { fromGrosz, toGrosz } from '../wallet/money.ts';
import { couponRecord, couponStake, type Coupon } from './coupon.ts';
import { randomCode } from './coupons.ts';
import { BetPlacer } from './placing.ts';
import { SharedSlips } from './shared-slips.ts';
import { rules } from './rules.ts';
import { offered, validate } from './validation.ts';

export const betting: Service = {
  base: '/sportsbook',
  register(app, server) {
    registerClient(app, server);
    registerBetslip(app, server);
    registerCoupons(app, server);
    registerPayouts(app, server);
  },
};

/** Routes for the player's real and bonus money, and for his choice whether to accept changed odds. */
function registerClient(app: FastifyInstance, { clock, sessions }: ServerContext): void {
  app.get('/_v1/clients/me', (request) => {
    const { account } = sessions.loggedIn(request);
    const bonus = winBonusOf(account, clock.now());
    return {
      odds_betslip_behavior: account.oddsPolicy,
      balance: {
        ...(bonus ? { bonus_code: bonus.code } : {}),
        bonus_win_multiplier: bonus?.multiplier ?? 1,
        bonus_money: fromGrosz(bonus?.money ?? 0),
        real_money: fromGrosz(account.ledger.balance),
        currency_code: rules.currency,
        bonus_expire: new Date(bonus?.expires ?? clock.now()).toISOString(),
      },
    } satisfies ClientRecord;
  });

  app.put('/_v1/clients/me', (request) => {
    const { account } = sessions.loggedIn(request);
    const wanted = text(fields(request), 'oddsChange');
    const policy = Object.values(OddsPolicy).find((one) => one === wanted);
    if (!policy) throw refuse.request('Nieznane ustawienie zmiany kursów');
    // A terminal's next customer hasn't agreed to changed odds.
    if (account.kind !== AccountKind.Terminal) account.oddsPolicy = policy;
    return {};
  });
}

function registerBetslip(app: FastifyInstance, server: ServerContext): void {
  const { clock, offer, coupons } = server;
  const betPlacer = new BetPlacer(server, coupons);
  const slips = new SharedSlips(() => clock.now());

  app.get('/_api/v1/betslip/validate/:type/', (request) => {
    const { type } = request.params as { type: string };
    const [selections, variants, bankers] = ['selections', 'variants', 'bankers'].map((name) =>
      idsOf(request.query as Query, name),
    );
    return validate(offer, type, selections, variants, bankers);
  });

  app.post('/_api/v1/betslip/', (request) =>
    couponRecord(betPlacer.place(server.sessions.loggedIn(request), request.body)),
  );

  app.post('/_api/v1/betslip/cache/', (request) => {
    const sent = fields(request);
    const payload = sent['payload'];
    if (typeof payload !== 'string' || payload === '' || payload.length > 100_000) {
      throw refuse.request('Nie udało się zapisać kuponu');
    }
    return { id: slips.keep(payload, Number(sent['ttl']) || 0) };
  });

  app.get('/_api/v1/betslip/cache/:code', (request) => {
    const payload = slips.find((request.params as { code: string }).code);
    if (payload === undefined) throw refuse.request('Nie ma takiego kuponu', 404);
    return { payload };
  });

  app.get('/_v2/odds-selections/', (request) => oddsSelections(request));

  /** The selections of a loaded betslip that are still on offer, grouped by market. */
  function oddsSelections(request: FastifyRequest) {
    const markets = new Map<number, SelectionsPlace>();
    for (const id of (idsOf(request.query as Query, 'ids') ?? []).slice(0, 200)) {
      const found = offered(offer, id);
      if (!found) continue;
      const { match, market } = found;
      const group = markets.get(market.id) ?? { event_id: match.id, market_id: market.id, selections: [] };
      group.selections.push({ id });
      markets.set(market.id, group);
    }
    return [...markets.values()];
  }
}

const filters: Record<string, (coupon: Coupon) => boolean> = {
  open: (coupon) => coupon.status === SelectionStatus.Open,
  closed: (coupon) => coupon.status !== SelectionStatus.Open,
  won: (coupon) => coupon.status === SelectionStatus.Won,
  lost: (coupon) => coupon.status === SelectionStatus.Lost,
  return: (coupon) => coupon.status === SelectionStatus.Return,
};

const sortKeys: Record<string, (coupon: Coupon) => number | string> = {
  created: (coupon) => coupon.created,
  stake_total: couponStake,
  payout_net: (coupon) => coupon.payout.net,
  description: (coupon) => coupon.type,
  status_name: (coupon) => couponRecord(coupon).status.name,
};

const DAY = 24 * 60 * 60 * 1000;

function registerCoupons(app: FastifyInstance, { clock, sessions, coupons }: ServerContext): void {
  app.get('/_api/v1/betslip/', (request, reply) => {
    const { account } = sessions.authorized(request);
    const query = request.query as Query;
    const from = Math.max(momentOf(query, 'date_from') ?? -Infinity, listedSince(account, clock.now()));
    const to = momentOf(query, 'date_to') ?? Infinity;
    const filter = filters[textOf(query, 'status') ?? ''] ?? (() => true);
    const list = coupons.of(account).filter((one) => filter(one) && one.created >= from && one.created <= to);

    const sort = textOf(query, 'sort') ?? '-created';
    const key = sortKeys[sort.replace(/^-/, '')];
    if (!key) throw refuse.request('Nieznane sortowanie');
    const direction = sort.startsWith('-') ? -1 : 1;
    list.sort((a, b) => {
      const [left, right] = [key(a), key(b)];
      const order = typeof left === 'string' ? left.localeCompare(String(right), 'pl') : left - Number(right);
      return direction * order;
    });
    return ranged(list, request, reply).map(couponRecord);
  });

  app.get('/_api/v1/betslip/details/:uuid', (request) => {
    const coupon = coupons.find((request.params as { uuid: string }).uuid);
    if (!coupon) return {};
    const record = couponRecord(coupon);
    if (coupon.owner === sessions.account(request)) return record;
    // Only a coupon's owner sees its cash-out offer.
    const { earlyAmount: _amount, active: _active, ...shown } = record;
    return shown;
  });

  app.get('/_api/v1/betslip/details/unprinted', (request) => {
    const { account } = sessions.loggedIn(request);
    if (account.kind !== AccountKind.Terminal) return [];
    return coupons
      .of(account)
      .filter(({ printed, created }) => !printed && created > clock.now() - DAY)
      .map(couponRecord);
  });

  app.put('/_api/v1/betslip/:id', (request) => {
    const { account } = sessions.loggedIn(request);
    const { id } = request.params as { id: string };
    const coupon = coupons.of(account).find((one) => String(one.id) === id);
    if (!coupon) throw refuse.request('Nie ma takiego kuponu', 404);
    if (fields(request)['printed'] === true) coupon.printed = true;
    return {};
  });
}

function registerPayouts(app: FastifyInstance, server: ServerContext): void {
  const { clock, sessions, coupons } = server;

  app.get('/_api/v1/betslip/cashout/early/info', (request) => {
    const { account } = sessions.loggedIn(request);
    return { count: coupons.of(account).filter((coupon) => coupon.early).length };
  });

  app.put('/_api/v1/betslip/cashout/:uuid', (request) => {
    const session = sessions.loggedIn(request);
    const { account } = session;
    const coupon = coupons.find((request.params as { uuid: string }).uuid);
    if (!coupon) throw refuse.request('Nie ma takiego kuponu', 404);
    const sent = fields(request);
    if (account.kind === AccountKind.Cashier && !isAtTill(session)) throw refuse.request('wypłata tylko w kasie');

    if (Object.hasOwn(sent, 'early_amount')) {
      if (coupon.owner !== account) throw refuse.request('To nie jest Twój kupon');
      if (!coupons.acceptCashOut(coupon, toGrosz(Number(sent['early_amount'])))) {
        throw refuse.offer('nie został wypłacony', 'Oferta nieaktualna. Kwota wypłaty zmieniła się.');
      }
      return couponRecord(coupon);
    }

    if (!coupon.awaitsPayout) throw refuse.request('kupon nie ma wygranej do wypłaty');
    // A cashier pays in cash. Otherwise she could take a ticket's money for herself.
    if ((sent['cashout_type'] === 'merchant') !== (account.kind === AccountKind.Cashier))
      throw refuse.request('gotówkę wypłaca tylko kasa, i niczego innego');
    const reference = String(coupon.id);
    const now = clock.now();
    switch (sent['cashout_type']) {
      case 'currentSession':
        account.ledger.book({ at: now, kind: 'payout', amount: coupon.payout.net, reference });
        coupon.awaitsPayout = false;
        return couponRecord(coupon);
      case 'merchant':
        coupon.awaitsPayout = false;
        coupon.paidOut = { date: new Date(now).toISOString(), location: 'Punkt przy Rynku 7, Karniew' };
        return couponRecord(coupon);
      case 'cashvio': {
        coupon.awaitsPayout = false;
        // A voucher that a player gets at home belongs to no shop's report.
        if (terminalOf(session).device) coupon.voucherAt = now;
        const voucher = { code: randomCode(24), amount: coupon.payout.net, at: now };
        paymentsOf(server).vouchers.set(voucher.code, voucher.amount);
        return {
          ...couponRecord(coupon),
          cashvioVoucher: { url: voucherAddress(request, voucher) },
        } satisfies MyBet;
      }
      default:
        throw refuse.request('nieznany sposób wypłaty');
    }
  });

  app.put('/_api/v1/betslip/confirmation_document/:id', (request) => {
    if (!isAtTill(sessions.loggedIn(request))) throw refuse.request('Potwierdzenia wystawia kasa');
    const { id } = request.params as { id: string };
    const isPaid = [...server.accounts.values()].some((account) =>
      coupons.of(account).some((coupon) => String(coupon.id) === id && coupon.paidOut),
    );
    if (!isPaid) throw refuse.request('Ten kupon nie został wypłacony w kasie');
    const sent = fields(request);
    const named = text(sent, 'first_name').trim() && text(sent, 'last_name').trim();
    if (!named || !/^\d{11}$/.test(text(sent, 'pesel'))) throw refuse.request('Uzupełnij imię, nazwisko i PESEL');
    return {};
  });
}

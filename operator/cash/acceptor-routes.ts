import type { FastifyRequest } from 'fastify';
import type { AcceptorTransactionsResponse, CashoutResponse } from '../../src/records/cash-acceptor.model.ts';
import type { Account } from '../accounts/account.ts';
import { type Fields, isRecord, refuse, text } from '../accounts/requests.ts';
import { rules } from '../betting/rules.ts';
import { idempotencyKeyOf } from '../idempotency.ts';
import { lazyState, type Office, type Service } from '../office.ts';
import { randomCode } from '../betting/coupons.ts';
import { paymentsOf } from '../payments/payments.ts';
import { isGenuine, terminalOf, terminalAccount } from '../terminal/terminal-routes.ts';
import type { Booking } from '../wallet/ledger.ts';
import { fromGrosz, toGrosz } from '../wallet/money.ts';
import { voucherAddress } from './voucher-address.ts';

const MOST_CASH = 10_000_00;

interface Till {
  /** The bank notes that are booked already, by their transaction numbers. */
  notes: Set<string>;
  voucher?: { url: string; booking: Booking };
}
const tillOf = lazyState<Account, Till>(() => ({ notes: new Set() }));

/** The cash of shop terminals: notes in, vouchers out. */
export const acceptor: Service = {
  base: '/sportsbook',
  register(app, office) {
    const { clock } = office;

    app.put('/_api/v1/cash/acceptor-transactions/', (request) => {
      const own = accountOf(office, request);
      if (!Array.isArray(request.body)) throw refuse.request('Podaj listę wpłat');
      const deposits = request.body.map((one: unknown) => readDeposit(office, one));
      const transactions = deposits.map((deposit) => {
        const isBooked = deposit.account && book(deposit.account, deposit, clock.now());
        return { transactionId: deposit.id, status: isBooked ? 'confirmed' : 'rejected' };
      });
      const account = deposits.find((deposit) => deposit.account)?.account ?? own;
      return {
        transactions,
        currency: rules.currency,
        realMoney: fromGrosz(account.ledger.balance),
      } satisfies AcceptorTransactionsResponse;
    });

    app.put('/_api/v1/cash/cashvio-cashout/', (request) => {
      office.sessions.loggedIn(request);
      const account = accountOf(office, request);
      const { ledger } = account;
      const till = tillOf(account);
      const last = ledger.bookings.at(-1);
      // A terminal that missed the answer asks again. If it sends no idempotency key, it gets the same voucher as long
      // as no money has moved since.
      if (!idempotencyKeyOf(office, request) && till.voucher && till.voucher.booking === last)
        return answer(till.voucher.url);
      const amount = ledger.balance;
      if (amount <= 0) throw refuse.request('Brak środków do wypłaty');
      const code = randomCode(24);
      const booking: Booking = { at: clock.now(), kind: 'withdrawal', amount: -amount, reference: code };
      ledger.book(booking);
      paymentsOf(office).vouchers.set(code, amount);
      till.voucher = { url: voucherAddress(request, { code, amount, at: booking.at }), booking };
      return answer(till.voucher.url);
    });
  },
};

const answer = (url: string): CashoutResponse => ({ cashvioVoucher: { url } });

/** The account of the terminal that the request comes from, never of the player or cashier who has logged in there. */
function accountOf(office: Office, request: FastifyRequest): Account {
  const session = office.sessions.find(request);
  const device = session && terminalOf(session).device;
  if (!device) throw refuse.request('To nie jest terminal', 403);
  return terminalAccount(office, device);
}

interface Deposit {
  id: string | number;
  amount: number;
  /** The terminal's account; missing when the terminal's report of the note is faulty or not genuine. */
  account?: Account;
}

function readDeposit(office: Office, sent: unknown): Deposit {
  const signed = isRecord(sent) ? sent : {};
  const signedData = text(signed, 'signed_data');
  const data = parse(signedData);
  const amount = toGrosz(Number(text(data, 'deposit_value')));
  const id = typeof data['transaction_id'] === 'number' ? data['transaction_id'] : text(data, 'transaction_id');
  const device = text(data, 'id');
  const isNote = !!device && id !== '' && amount > 0 && amount <= MOST_CASH;
  const isBelieved = isNote && isGenuine(office, device, signedData, text(signed, 'signature'), 'notes');
  return { id, amount, ...(isBelieved && { account: terminalAccount(office, device) }) };
}

function parse(json: string): Fields {
  try {
    const data: unknown = JSON.parse(json);
    return isRecord(data) ? data : {};
  } catch {
    return {};
  }
}

/** Books a bank note once, however often the terminal reports it. */
function book(account: Account, { id, amount }: Deposit, at: number): boolean {
  const { notes } = tillOf(account);
  const reference = String(id);
  if (!notes.has(reference)) account.ledger.book({ at, kind: 'deposit', amount, reference });
  notes.add(reference);
  return true;
}

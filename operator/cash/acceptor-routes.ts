import type { FastifyRequest } from 'fastify';
import type { AcceptorTransactionsResponse, CashoutResponse } from '../../src/records/cash-acceptor.model.ts';
import { type Account, AccountKind } from '../accounts/account.ts';
import { type Fields, isRecord, refuse, text } from '../accounts/requests.ts';
import { rules } from '../betting/rules.ts';
import { idempotencyKeyOf } from '../idempotency.ts';
import { lazyState, type ServerContext, type Service } from '../server-context.ts';
import { randomCode } from '../betting/coupons.ts';
import { paymentsOf } from '../payments/payments.ts';
import { isGenuine, terminalOf, terminalAccount } from '../terminal/terminal-routes.ts';
import type { Booking } from '../wallet/ledger.ts';
import { fromGrosz, toGrosz } from '../wallet/money.ts';
import { voucherAddress } from './voucher-address.ts';

const MOST_CASH = 10_000_00;

interface Till {
  /** Transaction numbers of the bank notes that have been booked. */
  notes: Set<string>;
  voucher?: { url: string; booking: Booking };
}
const tillOf = lazyState<Account, Till>(() => ({ notes: new Set() }));

/** Cash at shop terminals. Customers put in bank notes, and get their credit back as a voucher. */
export const acceptor: Service = {
  base: '/sportsbook',
  register(app, server) {
    const { clock } = server;

    app.put('/_api/v1/cash/acceptor-transactions/', (request) => {
      if (!Array.isArray(request.body)) throw refuse.request('Podaj listę wpłat');
      const deposits = request.body.map((one: unknown) => readDeposit(server, one));
      const transactions = deposits.map((deposit) => {
        const isBooked = deposit.account && book(deposit.account, deposit, clock.now());
        return { transactionId: deposit.id, status: isBooked ? 'confirmed' : 'rejected' };
      });
      // A genuine bank note names its terminal, so the report is accepted even if the terminal's login has expired.
      const account = deposits.find((deposit) => deposit.account)?.account ?? accountOf(server, request);
      return {
        transactions,
        currency: rules.currency,
        realMoney: fromGrosz(account.ledger.balance),
      } satisfies AcceptorTransactionsResponse;
    });

    app.put('/_api/v1/cash/cashvio-cashout/', (request) => {
      const { account } = server.sessions.loggedIn(request);
      // The terminal repeats the request after a 401. After any other refusal, it would give up the customer's credit.
      if (account.kind !== AccountKind.Terminal) throw refuse.request('Na terminalu jest zalogowana inna osoba', 401);
      const { ledger } = account;
      const till = tillOf(account);
      const last = ledger.bookings.at(-1);
      // A terminal that missed the response sends the request again. Without an idempotency key, it gets the same
      // voucher if nothing has been booked after that voucher.
      if (!idempotencyKeyOf(server, request) && till.voucher && till.voucher.booking === last)
        return answer(till.voucher.url);
      const amount = ledger.balance;
      if (amount <= 0) throw refuse.request('Brak środków do wypłaty');
      const code = randomCode(24);
      const booking: Booking = { at: clock.now(), kind: 'withdrawal', amount: -amount, reference: code };
      ledger.book(booking);
      paymentsOf(server).vouchers.set(code, amount);
      till.voucher = { url: voucherAddress(request, { code, amount, at: booking.at }), booking };
      return answer(till.voucher.url);
    });
  },
};

const answer = (url: string): CashoutResponse => ({ cashvioVoucher: { url } });

/** The own account of the terminal that sends the request, even if a player or cashier is logged in there. */
function accountOf(server: ServerContext, request: FastifyRequest): Account {
  const session = server.sessions.find(request);
  const device = session && terminalOf(session).device;
  if (!device) throw refuse.request('To nie jest terminal');
  return terminalAccount(server, device);
}

interface Deposit {
  id: string | number;
  amount: number;
  /** The terminal's own account. Undefined if the terminal's report is malformed or can't be trusted. */
  account?: Account;
}

function readDeposit(server: ServerContext, sent: unknown): Deposit {
  const signed = isRecord(sent) ? sent : {};
  const signedData = text(signed, 'signed_data');
  const data = parse(signedData);
  const amount = toGrosz(Number(text(data, 'deposit_value')));
  const id = typeof data['transaction_id'] === 'number' ? data['transaction_id'] : text(data, 'transaction_id');
  const device = text(data, 'id');
  const isNote = !!device && id !== '' && amount > 0 && amount <= MOST_CASH;
  const isBelieved = isNote && isGenuine(server, device, signedData, text(signed, 'signature'), 'notes');
  return { id, amount, ...(isBelieved && { account: terminalAccount(server, device) }) };
}

function parse(json: string): Fields {
  try {
    const data: unknown = JSON.parse(json);
    return isRecord(data) ? data : {};
  } catch {
    return {};
  }
}

/** Books a bank note. If the terminal reports the same note again, nothing is booked. */
function book(account: Account, { id, amount }: Deposit, at: number): boolean {
  const { notes } = tillOf(account);
  const reference = String(id);
  if (!notes.has(reference)) account.ledger.book({ at, kind: 'deposit', amount, reference });
  notes.add(reference);
  return true;
}

/*
 * Takes payment requests over HTTP, works out whose account they concern, validates the fields and
 * leaves the booking of money to the server's shared `Payments` object. A deposit has to get past
 * the statement, the method, the amount and the limit before the method's `pay` is called. A
 * voucher branches off early, because its value replaces the typed amount. Withdrawals are booked
 * at once and are open to players only. Refusals are thrown, and those raised inside `noteRefusal`
 * also leave a row in the payment history.
 */
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { DocumentsType } from '../../src/records/documents.model.ts';
import type { PaymentMethod, PaymentMethodDetails, PaymentSubmitResponse } from '../../src/records/payments.model.ts';
import { type Account, AccountKind, listedSince } from '../accounts/account.ts';
import { documentStatus } from '../accounts/document-routes.ts';
import { type Fields, fields, paged, refuse, text } from '../accounts/requests.ts';
import type { ServerContext, Service } from '../server-context.ts';
import { type Grosz, moneyText, toGrosz } from '../wallet/money.ts';
import { addressesOf, returnAddress } from './addresses.ts';
import { CASH_PROVIDER, CASHIERS_CASH_PROVIDER, depositDetails, depositMethods } from './deposit-methods.ts';
import { type Deposit, isResult, type Payments, paymentsOf, paymentProfileOf, Result } from './payments.ts';
import { hasStatementDue } from './statement-routes.ts';
import { bankAccountFields, keepAccount, withdrawalMethods, wrongAccount } from './withdrawal-methods.ts';

/** A payment of this amount is always refused, for tests and demos. */
const REFUSED = 13_00;
/** Vouchers that this server hasn't issued are accepted as well, and are worth this amount. */
const FOREIGN_VOUCHER = 50_00;

/**
 * The two paged lists below repeat this base in their own addresses, so it has to be changed there
 * as well.
 */
export const payment: Service = { base: '/payment-api', register: registerPayments };

function registerPayments(app: FastifyInstance, server: ServerContext): void {
  const { sessions } = server;
  const payments = paymentsOf(server);
  // Some handlers call this without using the result, because the call itself is the access check.
  const accountOf = (request: FastifyRequest) => {
    // Only GET requests may get a 403 here. For any other request, the client would renew its CSRF token and send it
    // again.
    if (request.method === 'GET' && !sessions.find(request)?.account) throw refuse.request('Brak dostępu.', 403);
    return sessions.authorized(request).account;
  };
  /** Only players can withdraw money: a cashier's balance is the operator's, and a terminal pays out with vouchers. */
  const playerOf = (request: FastifyRequest) => {
    const account = accountOf(request);
    if (account.kind !== AccountKind.Player) throw refuse.request('Wypłacać pieniądze mogą tylko gracze.');
    return account;
  };
  // Runs `pay` and returns its result. If it throws, a row is added to the history and the same
  // error is thrown on, so the client's answer stays as it was. Checks made before this call leave
  // no row.
  const noteRefusal = <T>(
    type: 'D' | 'W',
    account: Account,
    { name }: PaymentMethod,
    sent: Fields,
    pay: () => T,
  ): T => {
    try {
      return pay();
    } catch (refusal) {
      // The raw field is read again, because the refusal may be about the amount itself. Text such
      // as `abc` gives NaN, which `|| 0` turns into 0.
      payments.noteRefused(account, type, name, toGrosz(Number(text(sent, 'amount')) || 0));
      throw refusal;
    }
  };

  app.get('/api/payment/', (request) => {
    accountOf(request);
    const isTerminal = request.headers['device'] === 'terminal';
    return listOf(depositMethods.filter(({ leavesApp }) => !(isTerminal && leavesApp)));
  });
  app.get('/api/payment/:id', (request) =>
    depositDetails(methodOf(request, depositMethods), accountOf(request), addressesOf(request).site),
  );
  app.post('/api/payment/:id', (request) => {
    const account = accountOf(request);
    const sent = fields(request);
    const { id } = request.params as { id: string };
    // The cashier's method counts as a voucher payment even when the code is empty, so that
    // `payCode` gives the error. For other methods, a filled `pay_code` decides.
    const isPayCode = Number(id) === CASHIERS_CASH_PROVIDER || text(sent, 'pay_code') !== '';
    if (isPayCode) return payCode(payments, account, Number(id), sent, request);
    if (hasStatementDue(account)) throw refuse.request('Przed wpłatą złóż oświadczenie.');
    const { method, pay } = methodOf(request, depositMethods);
    return noteRefusal('D', account, method, sent, () => {
      const amount = amountOf(sent, method);
      // Has to run before `start`. The check adds this amount to the account's open deposits, so a
      // deposit that had already been started would count twice.
      payments.checkDeposit(account, amount);
      // Handed to the method instead of being called here, so the method decides when the deposit
      // begins and how it ends by itself. Without `ends`, `Payments` aborts it after half an hour.
      const start = (ends?: Deposit['ends']) =>
        payments.deposit({
          ...{ account, method: method.name, amount, ends, returnTo: returnAddress(request) },
          bonusId: Number(text(sent, 'bonus_id')) || undefined,
        });
      return pay({ account, sent, amount, start, now: server.clock.now(), request });
    });
  });

  // The payment's reference contains a slash, so the path needs a wildcard.
  app.get('/tpay/verify-deposit-status/*', (request) => {
    const { '*': reference } = request.params as { '*': string };
    // Keeps only the part after the last slash: `x/abc/` becomes `x/abc` and then `abc`, which is
    // the deposit's key. Passing the account stops one player from asking about another's payment.
    const { state } = payments.find(reference.replace(/\/$/, '').replace(/^.*\//, ''), accountOf(request));
    // An open deposit isn't an error. It falls through to `status: false`, which tells the client
    // that nothing has been decided yet.
    if (state === Result.Fail || state === Result.Abort)
      throw refuse.form('Kod BLIK wygasł. Wygeneruj nowy i spróbuj ponownie.');
    return { status: state === Result.Ok };
  });
  app.get('/rest/user-transaction-message/:result/', (request) => {
    // `isResult` compares exactly with lower-case words, while the path may carry `OK`.
    const result = (request.params as { result: string }).result.toLowerCase();
    // The login may have expired while the player was at his bank. After an error, the app would tell him that the
    // deposit has ended as the page's address says, and anybody can type that address.
    const account = sessions.account(request);
    if (!account) return { message: 'Zaloguj się i sprawdź historię płatności, zanim zapłacisz ponownie.' };
    // One message is kept for each result, so this is the text of the latest deposit that ended
    // this way. An unknown result, or one that hasn't occurred yet, gives an empty text.
    return { message: (isResult(result) && paymentProfileOf(account).messages[result]) || '' };
  });

  app.get('/api/withdraw/', (request) =>
    accountOf(request).kind === AccountKind.Player ? listOf(withdrawalMethods) : [],
  );
  app.get('/api/withdraw/:id', (request) => {
    const account = playerOf(request);
    // In this handler, `fields` is the method's own function and hides the imported one that reads
    // a request.
    const { method, fields } = methodOf(request, withdrawalMethods);
    if (lacksDocuments(account)) throw refuse.request('Najpierw prześlij dokumenty.');
    return { name: method.name, limits: method.limits, fields: fields(account) } satisfies PaymentMethodDetails;
  });
  app.post('/api/withdraw/:id', (request): PaymentSubmitResponse => {
    const account = playerOf(request);
    const { method, wrong } = methodOf(request, withdrawalMethods);
    // Checked again, because the player may have opened the payout form before documents were required.
    if (lacksDocuments(account)) throw refuse.form('Najpierw prześlij dokumenty.');
    const sent = fields(request);
    // The amount is parsed only when `wrong` has found nothing. `withdraw` comes last and refuses
    // what the balance doesn't cover.
    noteRefusal('W', account, method, sent, () => {
      const errors = wrong(account, sent);
      if (Object.keys(errors).length) throw refuse.fields(errors);
      payments.withdraw(account, method.name, amountOf(sent, method));
    });
    const iban = text(sent, 'iban');
    // Reached only after the payout has been booked, since a refusal throws earlier. An account
    // chosen through `used_account` isn't saved again.
    if (iban && !text(sent, 'used_account')) keepAccount(account, iban);
    return { message: 'Wypłata została przyjęta do realizacji.' };
  });

  // `playerOf` throws for anybody else, so `&&` just puts the check before the answer.
  app.get('/api/add_bank_account/', (request) => playerOf(request) && { fields: bankAccountFields });
  app.post('/api/add_bank_account/', (request) => {
    const account = playerOf(request);
    const sent = fields(request);
    // The three checks add to one object, so a single answer can name several wrong fields.
    const errors = wrongAccount(text(sent, 'iban'));
    if (!text(sent, 'country')) errors['country'] = ['Wybierz kraj.'];
    if (text(sent, 'iban_account_number_confirm') !== 'true') errors['confirm_ownership'] = ['Potwierdź własność.'];
    if (Object.keys(errors).length) throw refuse.fields(errors);
    keepAccount(account, text(sent, 'iban'));
    return {};
  });

  app.get('/rest/usertransactions/', (request) => {
    const account = accountOf(request);
    const earliest = listedSince(account, server.clock.now());
    // Older rows are only left out of this answer and stay in the profile.
    const rows = paymentProfileOf(account).transactions.filter(({ date }) => Date.parse(date) >= earliest);
    return paged(rows, request, '/payment-api/rest/usertransactions/');
  });
  app.get('/rest/userwithdrawals/', (request) => {
    // Leaves out what the server keeps for itself: the linked history row, the amount in grosz and
    // the time of completion.
    const rows = paymentProfileOf(accountOf(request)).withdrawals.map(
      ({ row: _row, amount: _amount, doneAt: _doneAt, ...shown }) => shown,
    );
    return paged(rows, request, '/payment-api/rest/userwithdrawals/');
  });
  app.post('/rest/userwithdrawals/cancel/:id/', (request) => {
    // Searches only the account's own pending withdrawals. An id that isn't a number becomes NaN,
    // matches nothing and gets the same 404 as an unknown one.
    payments.cancelWithdrawal(accountOf(request), Number((request.params as { id: string }).id));
    return {};
  });
}

const lacksDocuments = (account: Account): boolean =>
  account.login === 'dwa' && documentStatus(account, DocumentsType.identity) === 'verify';

const listOf = (methods: readonly { method: PaymentMethod }[]) => methods.map(({ method }) => method);

/**
 * Ids are compared as text, so `12` is found but `012` isn't. The whole entry is returned, with
 * the functions that the handlers call.
 */
function methodOf<T extends { method: PaymentMethod }>(request: FastifyRequest, methods: readonly T[]): T {
  const { id } = request.params as { id: string };
  const found = methods.find(({ method }) => String(method.id) === id);
  if (!found) throw refuse.request('Nie ma takiej metody płatności', 404);
  return found;
}

function amountOf(sent: Fields, { limits }: PaymentMethod): Grosz {
  const typed = text(sent, 'amount');
  // `50`, `50.5` and `50.50` pass. `50,50`, `-5`, `1e3` and an empty field don't, so `Number`
  // never sees them.
  if (!/^\d{1,7}(\.\d{1,2})?$/.test(typed)) throw refuse.field('amount', 'Podaj prawidłową kwotę.');
  const amount = toGrosz(Number(typed));
  const [least, most] = [toGrosz(Number(limits.minimum)), toGrosz(Number(limits.maximum))];
  if (amount < least) throw refuse.field('amount', `Minimalna kwota to ${moneyText(least)}`);
  if (amount > most) throw refuse.field('amount', `Maksymalna kwota to ${moneyText(most)}`);
  // Compared in grosz, so `13` and `13.00` are refused alike. The limits come first, and their
  // message wins if both apply.
  if (amount === REFUSED) throw refuse.field('amount', 'Tej kwoty nie możemy przyjąć.');
  return amount;
}

/** Starts a deposit with the code of a voucher. The voucher determines the amount. */
function payCode(payments: Payments, account: Account, id: number, sent: Fields, request: FastifyRequest) {
  const isCashier = account.kind === AccountKind.Cashier;
  // A cashier may use both payment methods: CASH_PROVIDER at her station, and CASHIERS_CASH_PROVIDER on her phone.
  if (id !== CASH_PROVIDER && !(isCashier && id === CASHIERS_CASH_PROVIDER)) {
    throw refuse.action('Tym kodem nie można tu wpłacić.');
  }
  const voucher = text(sent, 'pay_code').toUpperCase();
  if (!/^[A-Z0-9]{24}$/.test(voucher)) throw refuse.action('Ten kod Cashvio jest nieprawidłowy.');
  // A used voucher is stored as 0, which `??` lets through to the next line. With `||`, it would
  // pass for a foreign voucher and be worth 50 zł again.
  const amount = payments.vouchers.get(voucher) ?? FOREIGN_VOUCHER;
  if (!amount) throw refuse.action('Ten voucher został już wykorzystany.');
  // The code is passed on so that open deposits with the same voucher are left out of the sum.
  // Entering one 50 zł code twice counts as 50, not 100.
  payments.checkDeposit(account, amount, voucher);
  // No money moves yet. The deposit stays open until it is finished, and only then is the voucher
  // marked as used.
  const { key } = payments.deposit({ account, method: 'CASHVIO', amount, voucher });
  return { options: { iframe_src: `${addressesOf(request).provider}payment/${key}` } } satisfies PaymentSubmitResponse;
}

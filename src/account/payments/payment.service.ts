import { Service, inject } from '@angular/core';
import {
  BehaviorSubject,
  type Observable,
  type OperatorFunction,
  Subscription,
  filter,
  first,
  map,
  switchMap,
} from 'rxjs';
import { config } from '../../environments/config';
import { environment } from '../../environments/environment';
import { CmsService } from '../../core/content/cms.service';
import type { PaymentBonus, PaymentDescription } from '../../core/content/documents';
import { DeviceTypeService } from '../../core/device/device-type.service';
import { RedirectUrlService } from '../../core/page/redirect-url.service';
import { type Command, ifValid } from '../../core/requests/command';
import { HttpUserManagerService } from '../../core/requests/http-user-manager.service';
import { Device, ProductType } from '../../records/app.enums';
import type { Paged } from '../../records/paged.model';
import type {
  AvailableBonuses,
  BonusOffer,
  PaymentField,
  PaymentMethod,
  PaymentMethodDetails,
  PaymentSubmitResponse,
  PendingWithdrawal,
  UserTransaction,
} from '../../records/payments.model';
import { AuthorizationService } from '../../session/authorization.service';
import { isPaymentAnswer } from './form/payment-outcome';

const { paymentApi, userApi, walletApi } = environment.gatewaysUrl;
const PRODUCT = `?product_type=${ProductType.sportsbook}`;

/** A deposit bonus that is available to this player. */
export interface OfferedBonus extends PaymentBonus {
  excluded_operators: number[];
}

interface OfferedBonuses {
  bonuses: OfferedBonus[];
  freespins: OfferedBonus[];
}

/** Calls the services for deposits, withdrawals and deposit bonuses. Errors are passed on to the caller. */
@Service()
export class PaymentService {
  static readonly CASHVIO_METHOD_ID = 25;
  static readonly MOBILE_CASHVIO_METHOD_ID = 58;

  private readonly http = inject(HttpUserManagerService);
  private readonly cmsService = inject(CmsService);
  private readonly redirectUrlService = inject(RedirectUrlService);
  private readonly deviceTypeService = inject(DeviceTypeService);
  private readonly authorizationService = inject(AuthorizationService);

  /** The operator's descriptions of the payment methods; null until they have loaded. */
  readonly paymentsDescriptions = new BehaviorSubject<PaymentDescription[] | null>(null);
  readonly paymentBonuses = new BehaviorSubject<PaymentBonus[] | null>(null);
  private descriptionsRead = Subscription.EMPTY;
  private bonusesRead = Subscription.EMPTY;

  constructor() {
    this.readDocuments();
  }

  /** Loads the descriptions of the payment methods and the list of deposit bonuses, unless they are already loaded. */
  readDocuments(): void {
    const { paymentsDescriptions, paymentBonuses } = this;
    // Ignores loading errors on purpose. `CmsService` has already written them to the browser's console.
    const error = () => undefined;
    if (!paymentsDescriptions.value && this.descriptionsRead.closed)
      this.descriptionsRead = this.cmsService
        .getPaymentsDescriptions()
        .subscribe({ next: (list) => paymentsDescriptions.next(list), error });
    if (!paymentBonuses.value && this.bonusesRead.closed)
      this.bonusesRead = this.cmsService
        .getPaymentsBonuses()
        .subscribe({ next: (list) => paymentBonuses.next(list), error });
  }

  getDepositMethods(): Observable<PaymentMethod[]> {
    return this.http.get(`${paymentApi}api/payment/${PRODUCT}`).pipe(checked(isMethodList));
  }
  getDepositMethodDetails(id: number): Observable<PaymentMethodDetails> {
    return this.http.get(`${paymentApi}api/payment/${id}${PRODUCT}`).pipe(checked(isMethodForm));
  }
  postDepositMethod(id: number, body: object): Command<PaymentSubmitResponse> {
    return this.pay(`${paymentApi}api/payment/${id}${PRODUCT}`, body);
  }

  /** Makes a deposit with the cash provider's pay code. Returns undefined on devices that don't accept pay codes. */
  postCashvioDepositMethod(payCode?: string): Command<PaymentSubmitResponse> | undefined {
    const { methodId, cashvioDepositMethodBody } = this.getCashvioDepositMethodParams(payCode) ?? {};
    return methodId && cashvioDepositMethodBody
      ? this.postDepositMethod(methodId, cashvioDepositMethodBody)
      : undefined;
  }

  /**
   * Returns undefined on players' own devices, because pay codes are accepted only by shop terminals and cashiers'
   * phones.
   */
  getCashvioDepositMethodParams(payCode?: string): { methodId: number; cashvioDepositMethodBody: object } | undefined {
    const { device } = this.deviceTypeService;
    if (device === Device.terminal)
      return {
        methodId: PaymentService.CASHVIO_METHOD_ID,
        cashvioDepositMethodBody: { bonus_id: 0, host: 'terminal', pay_code: payCode },
      };
    const shop = this.authorizationService.terminalAuthResponse$.value;
    if (device !== Device.mobileApp || !this.authorizationService.isLoggedInAsMerchant() || !shop) return undefined;
    return {
      methodId: PaymentService.MOBILE_CASHVIO_METHOD_ID,
      cashvioDepositMethodBody: {
        bonus_id: 0,
        host: shop.type,
        pay_code: payCode,
        lang: config.locale,
        betting_shop_location_id: shop.location.id,
        pos_name: shop.name,
      },
    };
  }

  getWithdrawMethods(): Observable<PaymentMethod[]> {
    return this.http.get(`${paymentApi}api/withdraw/${PRODUCT}`).pipe(checked(isMethodList));
  }
  getWithdrawMethodDetails(pk: number): Observable<PaymentMethodDetails> {
    return this.http.get(`${paymentApi}api/withdraw/${pk}${PRODUCT}`).pipe(checked(isMethodForm));
  }
  postWithdrawMethod(pk: number, body: object): Command<PaymentSubmitResponse> {
    return this.pay(`${paymentApi}api/withdraw/${pk}${PRODUCT}`, body);
  }

  getBankAccountFields(): Observable<{ fields: PaymentField[] }> {
    return this.http.get(`${paymentApi}api/add_bank_account/`).pipe(checked(isForm));
  }
  postBankAccount(body: object): Command {
    return this.send(`${paymentApi}api/add_bank_account/`, body);
  }

  getUserTransactions(page = 0): Observable<Paged<UserTransaction>> {
    return this.http.get(`${paymentApi}rest/usertransactions/${pageQuery(page)}`);
  }
  getUserWithdrawals(page = 0): Observable<Paged<PendingWithdrawal>> {
    return this.http.get(`${paymentApi}rest/userwithdrawals/${pageQuery(page)}`);
  }

  getLastDepositSuccessMessage = () => this.lastDepositMessage('OK');
  getLastDepositFailMessage = () => this.lastDepositMessage('FAIL');
  getLastDepositAbortMessage = () => this.lastDepositMessage('ABORT');

  /** Whether the player has confirmed a BLIK payment on his phone. The app polls this, so no loading bar is shown. */
  getConfirmTpayStatus(referenceNumber: string): Observable<{ status: unknown }> {
    return this.http.get(`${paymentApi}tpay/verify-deposit-status/${referenceNumber}/`, { loadingBar: false });
  }

  setDepositLimits(body: object): Command {
    return this.send(`${walletApi}api/user/set-limit/`, body);
  }

  getApiBonuses(): Observable<AvailableBonuses> {
    return this.http.get(`${userApi}user/available-bonuses-and-fs/${PRODUCT}`);
  }

  /**
   * Returns the deposit bonuses that are available to this player. Waits until the operator's list of bonuses has
   * loaded.
   */
  getBonuses(): Observable<OfferedBonuses> {
    return this.paymentBonuses.pipe(
      filter((document) => document !== null),
      first(),
      switchMap((document) =>
        this.getApiBonuses().pipe(
          map(({ bonuses, freespins }) => ({
            bonuses: offered(document, bonuses),
            freespins: offered(document, freespins),
          })),
        ),
      ),
    );
  }

  /** Leaves the app for the page of a bank or another provider. */
  redirectUrl(url: string): void {
    this.redirectUrlService.redirectUrl(url);
  }

  private lastDepositMessage(result: 'OK' | 'FAIL' | 'ABORT'): Observable<{ message?: string }> {
    return this.http.get(`${paymentApi}rest/user-transaction-message/${result}/`);
  }

  private pay(url: string, body: object): Command<PaymentSubmitResponse> {
    return this.send(url, body).withParser(ifValid(isPaymentAnswer));
  }

  private send(url: string, body: object): Command {
    return this.http.post(url, this.http.createUrlEncoding(body), { loadingBar: true });
  }
}

/** Treats a response in an unexpected format as an error. */
const checked = <T>(isIt: (body: unknown) => boolean): OperatorFunction<unknown, T> =>
  map((body) => {
    if (!isIt(body)) throw new Error('The payment service sent something else than was asked for');
    return body as T;
  });

const isForm = (body: unknown): boolean => Array.isArray((body as { fields?: unknown } | null)?.fields);

const hasLimits = (one: unknown): boolean => !!(one as Partial<PaymentMethod> | null)?.limits;
const isMethodList = (body: unknown): boolean => Array.isArray(body) && body.every(hasLimits);
const isMethodForm = (body: unknown): boolean => isForm(body) && hasLimits(body);

const pageQuery = (page: number): string => (page ? `?page=${page}` : '');

/**
 * Selects the bonuses that are available to this player. They are copied, because all payment forms share the
 * operator's list.
 */
const offered = (document: readonly PaymentBonus[], offers: readonly BonusOffer[]): OfferedBonus[] =>
  document.flatMap((bonus) => {
    const offer = offers.find(({ id }) => id === bonus.bonusId);
    return offer ? [{ ...bonus, excluded_operators: offer.excluded_operators }] : [];
  });

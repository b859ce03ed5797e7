import { inject } from '@angular/core';
import { type Observable, catchError, map, of } from 'rxjs';
import { config } from '../environments/config';
import { environment } from '../environments/environment';
import { ProductType } from '../records/app.enums';
import type { UserDocuments } from '../records/documents.model';
import type { ParallelLimitsResponse } from '../records/limits.model';
import type { ExtraStatements } from '../records/payments.model';
import type { EditableProfile, UserDetails } from '../records/profile.model';
import type { RegistrationOptions } from '../records/registration.model';
import type { TimeBlockOptions } from '../records/time-block.model';
import { Command } from '../core/requests/command';
import { HttpUserManagerService } from '../core/requests/http-user-manager.service';
import { UnderscoreToCamelCaseService } from '../core/requests/underscore-to-camel-case.service';
import { userApiUrls } from '../core/requests/user-api-urls';
import { SettingsService } from '../core/sportsbook/settings.service';

const { userApi, walletApi } = environment.gatewaysUrl;
const DECLINE_TIMEOUT = 5_000;
const LIMITS = `${walletApi}api/user/set-limit/`;

/**
 * The account pages' requests to the user and wallet services. Errors reach the caller unchanged, except in
 * `isSmsVerificationEnabled()`: if that request fails, the feature counts as off.
 */
export abstract class UserServiceCalls {
  protected readonly httpUserManagerService = inject(HttpUserManagerService);
  protected readonly settingsService = inject(SettingsService);
  private readonly underscoreToCamelCaseService = inject(UnderscoreToCamelCaseService);

  /** The version of the new terms, sent back when the player accepts or declines them. */
  termsVersion?: string;

  isSmsVerificationEnabled(): Observable<boolean> {
    return this.read<{ smsVerification?: unknown }>('user/register/is_sms_verification_enabled/').pipe(
      map((answer) => !!this.toCamelCase(answer).smsVerification),
      catchError(() => of(false)),
    );
  }

  /** Requests an SMS code for `phone`. Returns the reference that the server has given to this code. */
  sendSmsVerificationCode(phone: string): Command<string> {
    const options = { loadingBar: true, params: { phone: phone.trim() } };
    return this.httpUserManagerService
      .getAsCommand(`${userApi}user/edit_sms_code/`, options)
      .withParser((body) => (body as { client_ref?: string } | null)?.client_ref || undefined);
  }

  getExtraTerms(): Observable<ExtraStatements> {
    return this.httpUserManagerService.get(userApiUrls.checkExtraTerms);
  }

  /** Sends a declaration that the server requires before a deposit. Returns whether the server has accepted it. */
  acceptIncomeSourceTerms(record: object): Command<boolean> {
    return this.post(userApiUrls.acceptExtraTerms, record).withParser((body) => {
      const { status } = (body ?? {}) as { status?: unknown };
      return typeof status === 'string' ? status === 'success' : undefined;
    });
  }

  acceptDepositSetLimitsTerms(): Command<boolean> {
    return this.acceptIncomeSourceTerms({ terms: true });
  }

  parallelLimitsAccept(): Command {
    return this.httpUserManagerService.post(userApiUrls.parallelLimitsAccept, null);
  }

  usePromocode(code: string): Command {
    return this.post(userApiUrls.promocodeUse, { code: code.trim() });
  }

  /**
   * Requests a code for a player who has forgotten his password. `LoginService` submits the code, because that logs the
   * player in.
   */
  remindPassword({ mail, telephone }: Record<'mail' | 'telephone', string>): Command<{ status?: string } | null> {
    return this.post(userApiUrls.remindPasswordUrl, { mail: mail.trim(), telephone: telephone.trim() });
  }

  getDetails(): Observable<UserDetails> {
    return this.read('user/details/?with_payment=1');
  }

  getProfile(): Observable<EditableProfile> {
    return this.read('user/edit_profile/');
  }

  editProfile(record: object): Command {
    return this.post(`${userApi}user/edit_profile/`, record);
  }

  changePassword(record: object, force = false): Command {
    return this.post(`${userApi}user/change_password/${force ? 'force' : ''}`, record);
  }

  getRegisterInputOptions(): Observable<Partial<RegistrationOptions>> {
    return this.httpUserManagerService
      .get<Partial<RegistrationOptions> | null>(userApiUrls.registrationUrl)
      .pipe(map((answer) => this.toCamelCase(answer ?? {})));
  }

  registerUser(formData: FormData): Command {
    const address = `${userApiUrls.registrationUrl}?product_type=${ProductType.sportsbook}`;
    return this.httpUserManagerService.postFormData(address, formData);
  }

  getDocuments(): Observable<UserDocuments> {
    return this.httpUserManagerService.get(userApiUrls.getDocumentsUrl);
  }

  uploadDocument(formData: FormData): Command {
    return this.httpUserManagerService.postFormData(userApiUrls.uploadDocument, formData);
  }

  getMyLimits(): Observable<ParallelLimitsResponse> {
    return this.httpUserManagerService.get(LIMITS);
  }

  setMyLimit(type: string, period: string, value: number | string): Command {
    return this.post(LIMITS, { [`${type}_limit_period`]: period, [`${type}_limit`]: value });
  }

  getSelfExclusions(): Observable<TimeBlockOptions> {
    return this.httpUserManagerService.get(userApiUrls.selfExclusionsUrl);
  }

  setSelfExclusion(time: string): Command {
    return this.post(userApiUrls.selfExclusionsUrl, { time });
  }

  /**
   * Sends whether the player agrees to the use of his data. Returns the decision that the server has stored. A "no"
   * must be confirmed by `generalDataProtectionRegulationConfirmation`.
   */
  setGeneralDataProtectionRegulation(agree: boolean): Command<boolean> {
    const body = agree ? { gdpr_personal_data_processing: 1 } : {};
    return this.post(userApiUrls.generalDataProtectionRegulation.agreements, body).withParser(
      (answer) => (answer as { gdpr_personal_data_processing?: boolean } | null)?.gdpr_personal_data_processing,
    );
  }

  generalDataProtectionRegulationConfirmation(): Command {
    return this.httpUserManagerService.post(userApiUrls.generalDataProtectionRegulation.confimation, null);
  }

  /** Accepts or declines the new terms. Returns whether they are accepted now. */
  acceptNewTerms(accept: boolean): Command<boolean> {
    const body = { accept_terms: accept ? 'True' : undefined, terms_version: this.termsVersion };
    const answer = this.post(userApiUrls.acceptNewTermsUrl, body).withParser((answer) => {
      const status = (answer as { status?: string } | null)?.status;
      return status ? status === 'success' : accept ? undefined : false;
    });
    // Declining the terms is never retried and has a short timeout: nothing depends on it, and the player is waiting to
    // go on.
    return accept ? answer : new Command(answer.request, { ...answer.rules, limit: DECLINE_TIMEOUT, isSentOnce: true });
  }

  getCashvioPaymentData(code?: string): Observable<{ iframe_src: string }> {
    const params = {
      lang: config.locale,
      ...(code && { pay_code: code }),
      ...(this.settingsService.terminalSerialNumber && { host: 'terminal' }),
    };
    return this.httpUserManagerService.get(userApiUrls.cashvioDataUrl, { loadingBar: true, params });
  }

  private read<T>(path: string): Observable<T> {
    return this.httpUserManagerService.get<T>(userApi + path);
  }

  private post<T>(url: string, record: object): Command<T> {
    return this.httpUserManagerService.post(url, this.httpUserManagerService.createUrlEncoding(record));
  }

  private toCamelCase<T>(answer: T): T {
    this.underscoreToCamelCaseService.toCamelCase(answer);
    return answer;
  }
}

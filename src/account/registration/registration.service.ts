import { Service, inject } from '@angular/core';
import { type Observable, map } from 'rxjs';
import { environment } from '../../environments/environment';
import { RegistrationStatus } from '../../records/account.enums';
import type {
  CamelCased,
  RegistrationAnswer,
  RegistrationOptions,
  RegistrationOptionsAnswer,
  SmsCheckAnswer,
} from '../../records/registration.model';
import { HttpUserManagerService } from '../../core/requests/http-user-manager.service';
import { UnderscoreToCamelCaseService } from '../../core/requests/underscore-to-camel-case.service';

const REGISTER = `${environment.gatewaysUrl.userApi}user/register/`;
const SMS = `${REGISTER}sms_verification/`;

/** Pictures may take minutes; an upload that stands still ends sooner by itself. */
export const UPLOAD_LIMIT = 15 * 60_000;

/** Client of the user service's registration. Answers come in the app's spelling, refusals as the server sent them. */
@Service()
export class RegistrationService {
  private readonly http = inject(HttpUserManagerService);
  private readonly camelCase = inject(UnderscoreToCamelCaseService);

  fetchRegistrationSingleStepFormOptions = () => this.options(`${REGISTER}singlestep/`);
  fetchRegistrationBasicFormOptions = () => this.options(`${REGISTER}basic/`);
  fetchRegistrationPersonalFormOptions = () => this.options(`${REGISTER}personal/`);
  fetchRegistrationSmsVerificationFormOptions = () => this.options(SMS);

  registerUserBasic(record: object): Observable<unknown> {
    return this.http.postNow(`${REGISTER}basic/`, this.http.createUrlEncoding(record));
  }

  registerUserPersonal(form: FormData): Observable<CamelCased<RegistrationAnswer>> {
    return this.renamed(this.http.postFormDataNow<RegistrationAnswer>(`${REGISTER}personal/`, form));
  }

  registerUserSingleStep(form: FormData): Observable<CamelCased<RegistrationAnswer>> {
    return this.renamed(this.http.postFormDataNow<RegistrationAnswer>(`${REGISTER}singlestep/`, form));
  }

  smsVerification(record: { code: string; telephone: string }): Observable<CamelCased<SmsCheckAnswer>> {
    return this.renamed(this.http.postNow<SmsCheckAnswer>(SMS, this.http.createUrlEncoding(record)));
  }

  /** Sends a code to this number, which from then on is the player's. False when none was sent. */
  smsVerificationSendCode(phone: string): Observable<boolean> {
    return this.http
      .get<{ status?: string } | null>(SMS, { loadingBar: true, params: { phone } })
      .pipe(map((answer) => answer?.status === RegistrationStatus.smsVerification));
  }

  private options(address: string): Observable<Partial<RegistrationOptions>> {
    return this.renamed(this.http.get<RegistrationOptionsAnswer | null>(address)).pipe(map((answer) => answer ?? {}));
  }

  private renamed<T>(answers: Observable<T>): Observable<CamelCased<T>> {
    return answers.pipe(
      map((answer) => {
        this.camelCase.toCamelCase(answer);
        return answer as CamelCased<T>;
      }),
    );
  }
}

import { Service, inject } from '@angular/core';
import { type Observable, map } from 'rxjs';
import { environment } from '../../environments/environment';
import { RegistrationStatus } from '../../records/account.enums';
import type {
  CamelCased,
  Registered,
  RegistrationAnswer,
  RegistrationOptions,
  RegistrationOptionsAnswer,
} from '../../records/registration.model';
import type { Command } from '../../core/requests/command';
import { HttpUserManagerService } from '../../core/requests/http-user-manager.service';
import { UnderscoreToCamelCaseService } from '../../core/requests/underscore-to-camel-case.service';
import { userApiUrls } from '../../core/requests/user-api-urls';

const REGISTER = `${environment.gatewaysUrl.userApi}user/register/`;
const SMS = userApiUrls.smsVerification;

/**
 * Calls the user service for registrations. Field names are converted to camel case in successful responses, but not in
 * refusals.
 */
@Service()
export class RegistrationService {
  private readonly http = inject(HttpUserManagerService);
  private readonly camelCase = inject(UnderscoreToCamelCaseService);

  fetchRegistrationSingleStepFormOptions = () => this.options(`${REGISTER}singlestep/`);
  fetchRegistrationBasicFormOptions = () => this.options(`${REGISTER}basic/`);
  fetchRegistrationPersonalFormOptions = () => this.options(`${REGISTER}personal/`);
  fetchRegistrationSmsVerificationFormOptions = () => this.options(SMS);

  registerUserBasic(record: object): Command {
    return this.http.post(`${REGISTER}basic/`, this.http.createUrlEncoding(record));
  }

  registerUserPersonal(form: FormData): Command<Registered> {
    return this.renamed(this.http.postFormData<RegistrationAnswer>(`${REGISTER}personal/`, form));
  }

  registerUserSingleStep(form: FormData): Command<Registered> {
    return this.renamed(this.http.postFormData<RegistrationAnswer>(`${REGISTER}singlestep/`, form));
  }

  smsVerificationSendCode(phone: string): Command<boolean> {
    return this.http
      .getAsCommand(SMS, { loadingBar: true, params: { phone } })
      .withParser((body) => isRecord(body) && body['status'] === RegistrationStatus.smsVerification);
  }

  private options(address: string): Observable<Partial<RegistrationOptions>> {
    return this.http.get<RegistrationOptionsAnswer | null>(address).pipe(map((answer) => this.rename(answer ?? {})));
  }

  private renamed<T>(command: Command<T>): Command<CamelCased<T>> {
    return command.withParser((body) => (isRecord(body) ? this.rename(body) : undefined));
  }

  private rename<T>(record: object): T {
    this.camelCase.toCamelCase(record);
    return record as T;
  }
}

const isRecord = (body: unknown): body is Record<string, unknown> =>
  typeof body === 'object' && body !== null && !Array.isArray(body);

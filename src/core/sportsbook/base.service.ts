import { HttpClient, HttpHeaders } from '@angular/common/http';
import { inject } from '@angular/core';
import { config } from '../../environments/config';
import { COMMAND_TIMEOUT, Command, type CommandRules } from '../requests/command';
import { Config } from './addresses';

/** Base class of all services that send requests to the sportsbook. */
export abstract class BaseService {
  protected readonly http = inject(HttpClient);
  url: string = Config.BASE_URL;
  headers = new HttpHeaders({
    'Content-Type': 'application/json',
    'Accept-Language': `${config.locale},${config.locale};q=0.5`,
    'Content-language': config.locale,
  });

  /** Creates a command for the sportsbook. The server carries it out for the account that is logged in. */
  protected putAsCommand<Answer, Refusal extends object>(
    address: string,
    body: object,
    rules?: Partial<CommandRules<Answer>>,
  ): Command<Answer, Refusal> {
    return new Command((keyHeader) => {
      const headers = Object.entries(keyHeader).reduce((all, [name, value]) => all.set(name, value), this.headers);
      return this.http.put(address, body, { headers, withCredentials: true, timeout: COMMAND_TIMEOUT });
    }, rules);
  }

  /** Rejects with the error's message, or with the error itself if it has no message. */
  handleError(error: unknown): Promise<never> {
    return Promise.reject((error as { message?: string } | null)?.message || error);
  }
}

import { HttpClient, HttpHeaders } from '@angular/common/http';
import { inject } from '@angular/core';
import { config } from '../../environments/config';
import { Config } from './config';

/** Base of every client of the sportsbook. */
export abstract class BaseService {
  protected readonly http = inject(HttpClient);
  url: string = Config.BASE_URL;
  headers = new HttpHeaders({
    'Content-Type': 'application/json',
    'Accept-Language': `${config.locale},${config.locale};q=0.5`,
    'Content-language': config.locale,
  });

  /** Ends a promise with the error's text. */
  handleError(error: unknown): Promise<never> {
    return Promise.reject((error as { message?: string } | null)?.message || error);
  }
}

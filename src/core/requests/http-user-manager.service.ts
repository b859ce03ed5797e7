import { HttpClient, type HttpContext, HttpHeaders, type HttpParameterCodec } from '@angular/common/http';
import { DOCUMENT, Service, inject } from '@angular/core';
import { type Observable, defer, finalize } from 'rxjs';
import { config } from '../../environments/config';
import { COMMAND_TIMEOUT, Command } from './command';
import { PageLoadingBarService } from './page-loading-bar.service';
import { EncodeAllParameterCodec } from './url-encoding.interceptor';

export interface UserRequestOptions {
  /**
   * Whether the loading bar is shown during the request. If you pass options without this field, the bar isn't shown.
   * If you pass no options at all, the bar is shown.
   */
  loadingBar?: boolean;
  headers?: Record<string, string>;
  params?: Record<string, string | number | boolean>;
  responseType?: 'json' | 'text';
  context?: HttpContext;
}

export interface CommandOptions extends UserRequestOptions {
  /** Idempotency key of a command that is stored on the device. See `CommandRules`. */
  key?: string;
}

interface RequestOptions extends UserRequestOptions {
  timeout?: number;
}

const FORM = 'application/x-www-form-urlencoded';
const MULTIPART = 'multipart/form-data';

class HttpUserManagerCodec extends EncodeAllParameterCodec {}

/** Sends requests to the user, wallet and payment services, with cookies, language headers and form encoding. */
@Service()
export class HttpUserManagerService {
  private readonly http = inject(HttpClient);
  private readonly document = inject(DOCUMENT);
  private readonly loadingBar = inject(PageLoadingBarService);

  get<T>(url: string, options?: UserRequestOptions): Observable<T> {
    return this.request<T>('GET', url, { ...(options ?? SHOWN), headers: {} });
  }

  post<Answer = unknown>(url: string, body: unknown, options?: CommandOptions): Command<Answer> {
    return this.command('POST', url, options, body);
  }

  /** For uploads. They have no time limit and fail only if they stall. */
  postFormData<Answer = unknown>(url: string, formData: FormData, options: CommandOptions = SHOWN): Command<Answer> {
    const headers = {
      ...options.headers,
      'Content-Type': MULTIPART,
      Accept: 'application/json, text/javascript, */*',
    };
    return this.command('POST', url, { ...options, headers }, formData);
  }

  put<Answer = unknown>(url: string, body: unknown, options?: CommandOptions): Command<Answer> {
    return this.command('PUT', url, options, body);
  }

  delete<Answer = unknown>(url: string, options?: CommandOptions): Command<Answer> {
    return this.command('DELETE', url, options);
  }

  /** For the few GET requests that change something, such as the one that sends a text message. */
  getAsCommand<Answer = unknown>(url: string, options?: CommandOptions): Command<Answer> {
    return this.command('GET', url, options);
  }

  /**
   * Encodes an object as a form body. Fields of nested objects are added as if they weren't nested. Lists are left out
   * unless `repeatArrays` is true.
   */
  createUrlEncoding(
    record: object,
    repeatArrays = false,
    codec: HttpParameterCodec = new HttpUserManagerCodec(),
  ): string {
    const values = new Map<string, string[]>();
    const add = (key: string, value: unknown) => values.set(key, [...(values.get(key) ?? []), String(value)]);
    const collect = (source: object, repeat: boolean) => {
      for (const [key, value] of Object.entries(source) as [string, unknown][])
        if (Array.isArray(value)) {
          if (repeat) value.forEach((item) => add(key, item));
        } else if (value !== null && typeof value === 'object') collect(value, false);
        else if (value !== null && value !== undefined) add(key, value);
    };
    collect(record, repeatArrays);
    return [...values]
      .flatMap(([key, list]) => list.map((value) => `${codec.encodeKey(key)}=${codec.encodeValue(value)}`))
      .join('&');
  }

  private command<Answer>(
    method: string,
    url: string,
    { key, ...options }: CommandOptions = SHOWN,
    body?: unknown,
  ): Command<Answer> {
    const isUpload = body instanceof FormData;
    return new Command<Answer>(
      (keyHeader) => {
        const headers = { ...options.headers, ...keyHeader };
        return this.request(method, url, { ...options, headers, ...(!isUpload && { timeout: COMMAND_TIMEOUT }) }, body);
      },
      { key, ...(isUpload && { limit: Infinity }) },
    );
  }

  private request<T>(method: string, url: string, options: RequestOptions, body?: unknown): Observable<T> {
    const { loadingBar, headers, responseType = 'json', ...others } = options;
    return defer(() => {
      if (loadingBar) this.loadingBar.showLoadingBar();
      const answer = this.http.request(method, url, {
        ...others,
        responseType: responseType as 'json',
        body,
        headers: this.headersOf(headers),
        withCredentials: true,
      }) as Observable<T>;
      return loadingBar ? answer.pipe(finalize(() => this.loadingBar.hideLoadingBar())) : answer;
    });
  }

  private headersOf(given: Record<string, string> = {}): HttpHeaders {
    let headers = new HttpHeaders(given)
      .set('Content-language', config.locale)
      .set('Accept-Language', `pl-PL,${config.locale}`)
      .set('x-translation-lang', config.locale);
    const token = /(?:^|; )csrftoken=([^;]*)/.exec(this.document.cookie)?.[1];
    if (token) headers = headers.set('X-CSRFToken', decodeURIComponent(token));
    const type = headers.get('Content-Type');
    // The browser must set this header itself, because only the browser knows the multipart boundary.
    if (type === MULTIPART) return headers.delete('Content-Type');
    return type ? headers : headers.set('Content-Type', FORM);
  }
}

const SHOWN: UserRequestOptions = { loadingBar: true };

import { HttpClient, HttpHeaders, type HttpParameterCodec } from '@angular/common/http';
import { DOCUMENT, Service, inject } from '@angular/core';
import { type Observable, defer, finalize } from 'rxjs';
import { config } from '../../environments/config';
import { PageLoadingBarService } from './page-loading-bar.service';
import { EncodeAllParameterCodec } from './url-encoding.interceptor';

export interface UserRequestOptions {
  /** Shown when no options are given at all; otherwise only when true. */
  loadingBar?: boolean;
  headers?: Record<string, string>;
  params?: Record<string, string | number | boolean>;
  responseType?: 'json' | 'text';
}

const FORM = 'application/x-www-form-urlencoded';
const MULTIPART = 'multipart/form-data';

/** Escapes every reserved character of form keys and values. */
export class HttpUserManagerCodec extends EncodeAllParameterCodec {}

/** Client of the user, wallet and payment services: cookies, language, form bodies, loading bar. */
@Service()
export class HttpUserManagerService {
  private readonly http = inject(HttpClient);
  private readonly document = inject(DOCUMENT);
  private readonly loadingBar = inject(PageLoadingBarService);

  get<T>(url: string, options?: UserRequestOptions): Observable<T> {
    return this.request<T>('GET', url, { ...(options ?? SHOWN), headers: {} });
  }

  post<T>(url: string, body: unknown, options: UserRequestOptions = SHOWN): Observable<T> {
    return this.request<T>('POST', url, options, body);
  }

  postFormData<T>(url: string, formData: FormData, options: UserRequestOptions = SHOWN): Observable<T> {
    const headers = {
      ...options.headers,
      'Content-Type': MULTIPART,
      Accept: 'application/json, text/javascript, */*',
    };
    return this.post<T>(url, formData, { ...options, headers });
  }

  put<T>(url: string, body: unknown, { loadingBar, headers }: UserRequestOptions = SHOWN): Observable<T> {
    return this.request<T>('PUT', url, { loadingBar, headers }, body);
  }

  delete<T>(url: string, { loadingBar, headers }: UserRequestOptions = SHOWN): Observable<T> {
    return this.request<T>('DELETE', url, { loadingBar, headers });
  }

  /** Form text of a record. Nested records are flattened; lists count only with `repeatArrays`. */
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

  private request<T>(method: string, url: string, options: UserRequestOptions, body?: unknown): Observable<T> {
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
    // The browser itself names the boundary of a multipart body.
    if (type === MULTIPART) return headers.delete('Content-Type');
    return type ? headers : headers.set('Content-Type', FORM);
  }
}

const SHOWN: UserRequestOptions = { loadingBar: true };

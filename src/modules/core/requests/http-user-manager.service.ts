import type { HttpParameterCodec } from '@angular/common/http';
import { Service } from '@angular/core';
import type { Observable } from 'rxjs';
import { notBuilt } from '../not-built';

export interface UserRequestOptions {
  /** Shown when no options are given at all; otherwise only when true. */
  loadingBar?: boolean;
  headers?: Record<string, string>;
  params?: Record<string, string | number | boolean>;
  responseType?: 'json' | 'text';
}

/** Client of the user, wallet and payment services: cookies, language, form bodies, loading bar. */
@Service()
export class HttpUserManagerService {
  get<T>(url: string, options?: UserRequestOptions): Observable<T> {
    return notBuilt(url, options);
  }
  post<T>(url: string, body: unknown, options?: UserRequestOptions): Observable<T> {
    return notBuilt(url, body, options);
  }
  postFormData<T>(url: string, formData: FormData, options?: UserRequestOptions): Observable<T> {
    return notBuilt(url, formData, options);
  }
  put<T>(url: string, body: unknown, options?: UserRequestOptions): Observable<T> {
    return notBuilt(url, body, options);
  }
  delete<T>(url: string, options?: UserRequestOptions): Observable<T> {
    return notBuilt(url, options);
  }
  createUrlEncoding(record: object, repeatArrays = false, codec?: HttpParameterCodec): string {
    return notBuilt(record, repeatArrays, codec);
  }
}

import { type HttpErrorResponse } from '@angular/common/http';
import { type Observable, Subject, throwError } from 'rxjs';

/**
 * Base class of services that pass messages from one component to another. Late subscribers don't get earlier messages.
 */
export abstract class MessageBaseService<Message> {
  private readonly messages = new Subject<Message>();

  sendMessage(message: Message): void {
    this.messages.next(message);
  }

  getMessage(): Observable<Message> {
    return this.messages.asObservable();
  }

  handleError(httpError: HttpErrorResponse): Observable<never> {
    const body: unknown = httpError.error;
    return throwError(() => (body instanceof Error ? body.message : body));
  }
}

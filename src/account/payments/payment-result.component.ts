/*
 * Takes the name of an outcome from the route's data, asks the payment service for the matching
 * message and shows it in a dialog. The dialog exists only while there is a message with text, so
 * nothing appears while the request runs.
 */
import type { HttpErrorResponse } from '@angular/common/http';
import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { EMPTY, catchError, map } from 'rxjs';
import { environment } from '../../environments/environment';
import { HttpUserManagerService } from '../../core/requests/http-user-manager.service';
import { NavModalComponent } from './nav-modal.component';

/** Tells how the last payment ended, in the payment service's words. */
@Component({
  selector: 'payment-result',
  imports: [NavModalComponent],
  template: `
    @if (serverMessage(); as message) {
      <nav-modal #modal [cssClasses]="result === 'OK' ? 'modal-success' : 'modal-error'">
        <span class="modal-header">Informacja: Wpłata</span>
        <div class="modal-context">
          <p>{{ message }}</p>
          <button type="button" class="qv-btn qv-btn-main" (click)="modal.close()">Zamknij</button>
        </div>
      </nav-modal>
    }
  `,
  styles: `
    .modal-context {
      display: grid;
      gap: var(--qv-5);
    }
  `,
})
export class PaymentResultComponent {
  /**
   * Has to stay above `serverMessage`, whose initialiser already puts it into the address. 'OK'
   * also selects the success style; every other value gets the error style.
   */
  protected readonly result = String(inject(ActivatedRoute).snapshot.data['result']);
  protected readonly serverMessage = toSignal(
    inject(HttpUserManagerService)
      .get<{ message: string }>(`${environment.gatewaysUrl.paymentApi}rest/user-transaction-message/${this.result}/`)
      .pipe(
        map(({ message }) => message),
        catchError((error: HttpErrorResponse) => {
          console.error(`cannot read how the payment ended: ${error.message}`);
          // Completes without a value, so the signal stays undefined. An error passed on would be
          // thrown again whenever the template reads the signal.
          return EMPTY;
        }),
      ),
  );
}

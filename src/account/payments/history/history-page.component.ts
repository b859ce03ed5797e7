import { Component, inject } from '@angular/core';
import { TransactionStatus } from '../../../records/payments.model';
import { DateTextPipe } from '../../../ui/pipes/date-text.pipe';
import { AccountMenuComponent } from '../../account-menu/account-menu.component';
import { ListEndComponent } from '../../pages/list-end.component';
import { playerPages } from '../../pages/player-pages';
import { forgetUnconfirmedPayments } from '../form/payment-submission';
import { PaymentService } from '../payment.service';

@Component({
  selector: 'history-page',
  imports: [AccountMenuComponent, DateTextPipe, ListEndComponent],
  template: `
    <account-menu />
    @if (history.rows()?.length) {
      <table>
        <thead>
          <tr>
            <th scope="col">Dodano</th>
            <th scope="col">Płatność</th>
            <th scope="col" class="is-below">Operator</th>
            <th scope="col">Status</th>
          </tr>
        </thead>
        <tbody>
          @for (item of history.rows(); track $index) {
            <tr>
              <td>
                {{ item.date | date: 'MM.dd' }}<small>{{ item.date | date: 'HH:mm' }}</small>
              </td>
              <td>
                {{ types[item.transaction_type] ?? item.transaction_type }}
                <b>
                  Kwota: <span class="amount">{{ item.transaction_value }} {{ item.transaction_currency }}</span>
                </b>
              </td>
              <td class="operator is-below">{{ item.operator?.name }}</td>
              <td [class]="statusMap[item.status] ?? ''">{{ item.get_status_display }}</td>
            </tr>
          }
        </tbody>
      </table>
    }
    <list-end [of]="history">Lista jest pusta</list-end>
  `,
  styleUrls: ['../../pages/list-table.css', '../../pages/narrow-rows.css'],
  styles: ':host { --narrow-columns: 4.5rem minmax(0, 1fr) auto; --narrow-under: 2; }',
})
export class HistoryPageComponent {
  private readonly paymentService = inject(PaymentService);
  protected readonly history = playerPages((page) => this.paymentService.getUserTransactions(page));

  protected readonly types: Partial<Record<string, string>> = { D: 'Deposit', W: 'Withdraw' };
  /** Colours of payment states. Other states keep the table's default colour. */
  protected readonly statusMap: Partial<Record<number, 'orange' | 'green' | 'red'>> = {
    [TransactionStatus.PENDING]: 'orange',
    [TransactionStatus.COMPLETED]: 'green',
    [TransactionStatus.CANCELLED]: 'orange',
    [TransactionStatus.FAILED]: 'red',
    [TransactionStatus.PREPARING]: 'green',
  };

  constructor() {
    forgetUnconfirmedPayments(this.history.rows);
  }
}

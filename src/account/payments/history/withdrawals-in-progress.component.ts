import { Component, inject } from '@angular/core';
import { MyBetsFiltersService } from '../../../ui/lists/my-bets-filters.service';
import { DateTextPipe } from '../../../ui/pipes/date-text.pipe';
import { AccountMenuComponent } from '../../account-menu/account-menu.component';
import { ListEndComponent } from '../../pages/list-end.component';
import { playerPages } from '../../pages/player-pages';
import { forgetUnconfirmedPayments } from '../form/payment-submission';
import { PaymentService } from '../payment.service';

/** Lists the withdrawals that haven't been paid out yet. */
@Component({
  selector: 'withdrawals-in-progress',
  imports: [AccountMenuComponent, DateTextPipe, ListEndComponent],
  template: `
    <account-menu />
    @if (withdrawals.rows()?.length) {
      <table>
        <thead>
          <tr>
            <th scope="col">Dodano</th>
            <th scope="col">wartość transakcji</th>
            <th scope="col">Operator</th>
          </tr>
        </thead>
        <tbody>
          @for (item of withdrawals.rows(); track item.id) {
            <tr>
              <td>
                {{ item.date | date: 'MM.dd' }}<small>{{ item.date | date: 'HH:mm' }}</small>
              </td>
              <td>
                <b class="amount">{{ item.transaction_value }} {{ item.transaction_currency }}</b>
                <small>
                  Opłata: <span class="amount">{{ item.fee_value }} {{ item.fee_currency }}</span>
                </small>
              </td>
              <td class="operator">{{ item.operator?.name }}</td>
            </tr>
          }
        </tbody>
      </table>
    }
    <list-end [of]="withdrawals">Lista jest pusta</list-end>
  `,
  styleUrl: '../../pages/list-table.css',
})
export class WithdrawalsInProgressComponent {
  private readonly paymentService = inject(PaymentService);
  protected readonly withdrawals = playerPages((page) => this.paymentService.getUserWithdrawals(page));

  constructor() {
    inject(MyBetsFiltersService).hide();
    forgetUnconfirmedPayments(this.withdrawals.rows);
  }
}

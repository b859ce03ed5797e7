import { DatePipe } from '@angular/common';
import { Component, inject } from '@angular/core';
import { MyBetsFiltersService } from '../../../ui/lists/my-bets-filters.service';
import { PaginationComponent } from '../../../ui/pagination/pagination.component';
import { LoadingStateComponent } from '../../../ui/views/loading-state.component';
import { AccountMenuComponent } from '../../account-menu/account-menu.component';
import { playerPages } from '../../lists/player-pages';
import { PaymentService } from '../payment.service';

/** Withdrawals that are still on their way. */
@Component({
  selector: 'withdrawals-in-progress',
  imports: [AccountMenuComponent, DatePipe, LoadingStateComponent, PaginationComponent],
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
    <loading-state [of]="withdrawals.state()" [isEmpty]="!withdrawals.rows()?.length" (again)="withdrawals.again()">
      Lista jest pusta
    </loading-state>
    @if (withdrawals.rows()?.length) {
      <pagination
        [itemCount]="withdrawals.count()"
        [itemsPerPage]="withdrawals.perPage()"
        [currentPage]="withdrawals.shown()"
        (page)="withdrawals.choose($event)"
      />
    }
  `,
  styleUrl: '../../lists/list-table.css',
})
export class WithdrawalsInProgressComponent {
  private readonly paymentService = inject(PaymentService);
  protected readonly withdrawals = playerPages((page) => this.paymentService.getUserWithdrawals(page));

  constructor() {
    inject(MyBetsFiltersService).hide();
  }
}

import { Component, inject } from '@angular/core';
import { LoadingStateComponent } from '../../../ui/views/loading-state.component';
import { addressPages } from './address-pages';
import { BonusesListFooterComponent } from './bonuses-list-footer.component';
import { WalletService } from '../wallet.service';

/** Free spins that are still to be granted. */
@Component({
  selector: 'freespin-queue',
  imports: [BonusesListFooterComponent, LoadingStateComponent],
  template: `
    <section class="sheet">
      <h2>Kolejka QV Vevuz</h2>
      <loading-state [of]="queue.state()" (retry)="queue.reload()" />
      @if (queue.answer(); as list) {
        <table>
          <thead>
            <tr>
              <th scope="col">Kwota</th>
              <th scope="col">Data dodania do kolejki&nbsp;(GMT+0)</th>
              <th scope="col">Ważne do (GMT+0)</th>
              <th scope="col" class="amount">Gry</th>
            </tr>
          </thead>
          <tbody>
            @for (entry of list.results; track $index) {
              <tr>
                <td>{{ entry.freespins }}</td>
                <td>{{ entry.enqueueing_date }}</td>
                <td>{{ entry.valid_until_date }}</td>
                <td>{{ entry.games?.[0] }}</td>
              </tr>
            }
          </tbody>
        </table>
        <bonuses-list-footer queryParamName="freespins-page" [list]="list" [currentPage]="queue.page()" />
      }
    </section>
  `,
  styleUrls: ['../../pages/list-table.css', '../../pages/page.css', './bonus-table.css'],
})
export class FreespinQueueComponent {
  private readonly walletService = inject(WalletService);
  protected readonly queue = addressPages('freespins-page', (page) => this.walletService.getFreespinsQueue(page));
}

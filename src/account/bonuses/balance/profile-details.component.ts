import { DecimalPipe, UpperCasePipe } from '@angular/common';
import { Component, computed, inject } from '@angular/core';
import { reading } from '../../../core/requests/loaded';
import { AuthorizationService } from '../../../session/authorization.service';
import { refreshOnReturn } from '../../../session/refresh-on-return';
import { LoadingStateComponent } from '../../../ui/views/loading-state.component';
import { requireFields } from '../../../core/requests/require-fields';

/** Shows how much of the player's balance is real money, bonus money and pending withdrawals. */
@Component({
  selector: 'profile-details',
  imports: [DecimalPipe, LoadingStateComponent, UpperCasePipe],
  template: `
    <section class="sheet">
      <h2>Szczegółowe informacje o stanie konta</h2>
      <loading-state [of]="details.state()" (retry)="details.reload()" />
      <dl>
        @for (row of balanceData(); track row.label) {
          <div class="qv-sum-row">
            <dt>{{ row.label }}:&nbsp;</dt>
            <dd>{{ row.amount | number: '1.2-2' }} {{ details.value()?.wallet?.currency | uppercase }}</dd>
          </div>
        }
      </dl>
    </section>
  `,
  styleUrl: '../../pages/page.css',
  styles: `
    dl {
      margin: 0;
    }
    dd {
      margin: 0;
      font-weight: var(--qv-bold);
      white-space: nowrap;
      color: var(--qv-ink);
    }
  `,
})
export class ProfileDetailsComponent {
  private readonly authorizationService = inject(AuthorizationService);
  protected readonly details = reading({
    read: () => this.authorizationService.getDetails().pipe(requireFields('wallet')),
  });

  constructor() {
    refreshOnReturn(() => this.details.reload());
  }

  protected readonly balanceData = computed(() => {
    const { wallet, payment } = this.details.value() ?? {};
    if (!wallet) return [];
    return [
      { label: 'Saldo całkowite', amount: wallet.totalBalance },
      { label: 'Saldo środków realnych', amount: wallet.balance },
      { label: 'Saldo bonusowe', amount: wallet.bonusBalanceRealPart + wallet.bonusBalanceBonusPart },
      { label: 'Kolejka bonusowa', amount: (wallet.bonusQueueSum ?? []).reduce((sum, { value }) => sum + value, 0) },
      { label: 'Saldo do wypłaty', amount: wallet.withdrawableBalance },
      { label: 'Oczekujące wypłaty', amount: payment?.transaction_value__sum || 0 },
    ];
  });
}

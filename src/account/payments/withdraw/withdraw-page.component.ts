import { Component, inject } from '@angular/core';
import { reading } from '../../../core/requests/loaded';
import { PlayerSession } from '../../../session/player-session';
import { PlayerListStateComponent, explainToGuests } from '../../pages/player-list-state.component';
import { PaymentsMenuComponent } from '../payments-menu.component';
import { PaymentMethodComponent } from '../payment-method.component';
import { PaymentService } from '../payment.service';
import { WithdrawMethodComponent } from './withdraw-method.component';

/** All ways to be paid out; each one opens its form below itself. */
@Component({
  selector: 'withdraw-page',
  imports: [PaymentMethodComponent, PaymentsMenuComponent, PlayerListStateComponent, WithdrawMethodComponent],
  templateUrl: './withdraw-page.component.html',
  styleUrl: '../payment-methods.css',
})
export class WithdrawPageComponent {
  private readonly paymentService = inject(PaymentService);
  private readonly player = inject(PlayerSession).player;

  protected readonly withdrawsMethods = reading({
    params: () => this.player(),
    read: () => this.paymentService.getWithdrawMethods(),
    // When the app starts, the player isn't known yet: the withdrawal methods that came before his name are already
    // his.
    isSameList: (_player, before) => before === undefined,
    explain: explainToGuests(),
  });
}

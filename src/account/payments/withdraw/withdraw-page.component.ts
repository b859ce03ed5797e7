import { Component, inject } from '@angular/core';
import { reading } from '../../../core/requests/loaded';
import { PlayerSession } from '../../../session/player-session';
import { PlayerListStateComponent, explainToGuests } from '../../pages/player-list-state.component';
import { PaymentsMenuComponent } from '../payments-menu.component';
import { PaymentMethodComponent } from '../payment-method.component';
import { PaymentService } from '../payment.service';
import { WithdrawMethodComponent } from './withdraw-method.component';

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
    // At startup, the list loads again when the player's name becomes known. It is still the same player, so the old
    // list stays on the screen meanwhile.
    isSameList: (_player, before) => before === undefined,
    explain: explainToGuests(),
  });
}

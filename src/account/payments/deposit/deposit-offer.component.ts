import { Component, input } from '@angular/core';
import type { Reading } from '../../../core/requests/loaded';
import { LoginInvitationComponent } from '../../../session/navigation/login-invitation.component';
import { LoadingStateComponent } from '../../../ui/views/loading-state.component';
import { FOR_PLAYERS } from '../../pages/player-list-state.component';
import { PaymentsMenuComponent } from '../payments-menu.component';
import { PaymentLogoComponent, guestLogoFile } from '../payment-logo.component';
import type { DepositOffer } from './deposit-offer';

/** The top of a deposit page. Guests also see a link to the login and the logos of the payment methods. */
@Component({
  selector: 'deposit-offer',
  imports: [LoadingStateComponent, LoginInvitationComponent, PaymentLogoComponent, PaymentsMenuComponent],
  template: `
    <payments-menu />
    <loading-state [of]="of().state()" [isEmpty]="of().value()?.isEmpty ?? true" (retry)="of().reload()">
      Lista jest pusta
    </loading-state>
    @if (of().value()?.logos?.length) {
      <login-invitation>{{ forPlayers }}</login-invitation>
    }
    @for (name of of().value()?.logos; track $index) {
      <section class="method">
        <payment-logo [name]="name" [file]="guestLogoFile(name)" />
      </section>
    }
  `,
  styleUrl: '../payment-methods.css',
})
export class DepositOfferComponent {
  readonly of = input.required<Reading<DepositOffer>>();
  protected readonly forPlayers = FOR_PLAYERS;
  protected readonly guestLogoFile = guestLogoFile;
}

import { Component, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { BreadcrumbComponent, BreadcrumbTypes } from '../../../offer/breadcrumb/breadcrumb.component';
import type { MyBet } from '../../../records/my-bet.model';
import { isPersonLoggedIn } from '../../../session/person-here';
import { DateTextPipe } from '../../../ui/pipes/date-text.pipe';

/** The header of a coupon's pages, with the back button. */
@Component({
  selector: 'my-bets-nav-mobile',
  imports: [BreadcrumbComponent, DateTextPipe, RouterLink],
  template: `
    @let bet = myBet();
    @if (isPartOfCoupon()) {
      <a class="qv-tool" aria-label="Wstecz" [routerLink]="['..']">
        <img class="qv-ico sb-arrow" src="img/icons/arrows-left-white.png" alt="" />
      </a>
    } @else {
      <breadcrumb [type]="breadcrumbType" [hideBackButton]="!isPersonHere()" />
    }
    <div>
      <h1>Kupon {{ bet.type }}</h1>
      <p>
        {{ bet.created | date: 'shortDate' }} {{ bet.created | date: 'shortTime' }} -
        <span class="status" [class]="bet.status.label">{{ bet.status.name }}</span>
      </p>
    </div>
  `,
  styleUrl: './my-bets-nav-mobile.component.css',
})
export class MyBetsNavMobileComponent {
  readonly myBet = input.required<MyBet>();
  /** Whether the page shows only some of the coupon's combinations. The back button then leads to the whole coupon. */
  readonly isPartOfCoupon = input(false);
  /** Without an account there is no list of bets to go back to, so the back button is hidden. */
  protected readonly isPersonHere = isPersonLoggedIn();
  protected readonly breadcrumbType = BreadcrumbTypes.MY_BETS_NAV_MOBILE;
}

import { Component, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { RateFormatTransformPipe } from '../../../offer/odds/rate-format-transform.pipe';
import { RateService } from '../../../offer/odds/rate.service';
import { LoginInvitationComponent } from '../../../session/navigation/login-invitation.component';
import { MyBetsFiltersService } from '../../../ui/lists/my-bets-filters.service';
import { AmountPipe } from '../../../ui/pipes/amount.pipe';
import { LoadingStateComponent } from '../../../ui/views/loading-state.component';
import { combinationItems } from '../../coupon/combination-item';
import { isCashedOut, isOpen } from '../../coupon/coupon';
import { MyBetsDetailsListComponent } from '../details/my-bets-details-list.component';
import { MyBetsNavMobileComponent } from '../details/my-bets-nav-mobile.component';
import { refreshPeriodically } from '../refresh-periodically';
import { OpenedCoupon } from '../opened-coupon.service';

/** The page that lists all combinations of one size in a system coupon. */
@Component({
  selector: 'my-bets-system-combination-details',
  imports: [
    AmountPipe,
    LoadingStateComponent,
    LoginInvitationComponent,
    MyBetsDetailsListComponent,
    MyBetsNavMobileComponent,
    RateFormatTransformPipe,
  ],
  providers: [OpenedCoupon],
  templateUrl: './my-bets-system-combination-details.component.html',
  styleUrl: './my-bets-system-combination-details.component.css',
})
export class MyBetsSystemCombinationDetailsComponent {
  protected readonly opened = inject(OpenedCoupon);
  protected readonly rateType = toSignal(inject(RateService).type, { requireSync: true });
  private readonly index = signal(-1);

  protected readonly isOpen = computed(() => isOpen(this.opened.coupon()!));
  protected readonly isCashedOut = computed(() => isCashedOut(this.opened.coupon()!));
  protected readonly combinationItem = computed(() => {
    const coupon = this.opened.coupon();
    return coupon && combinationItems(coupon).find(({ index }) => index === this.index());
  });

  constructor() {
    inject(MyBetsFiltersService).hide();
    // This page's route has two parameters called "id", and `paramMap` would contain only the second parameter. So both
    // parameters are read from the URL's segments.
    inject(ActivatedRoute)
      .url.pipe(takeUntilDestroyed())
      .subscribe(([coupon, group]) => {
        this.index.set(Number(group?.path));
        this.opened.openLoaded(coupon?.path ?? '');
      });
    refreshPeriodically(() => this.opened.refresh());
  }
}

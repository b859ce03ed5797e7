import { NgComponentOutlet } from '@angular/common';
import { Component, effect, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { map, merge } from 'rxjs';
import { FirstOdds } from '../../core/page/first-odds.service';
import { lazyCode } from '../../core/page/lazy-code';
import { CarouselComponent } from '../../sports/carousel/carousel.component';
import { AuthorizationService } from '../../session/authorization.service';
import { SbSportsLiveCarouselComponent } from '../../sports/live-carousel/sb-sports-live-carousel.component';
import { TopFiveLiveComponent } from '../../sports/top-five/top-five-live.component';

/** The start page: the offer's highlights, or the cashier's start panel. */
@Component({
  selector: 'page-home',
  imports: [CarouselComponent, NgComponentOutlet, SbSportsLiveCarouselComponent, TopFiveLiveComponent],
  template: `
    @if (isMerchant()) {
      <ng-container [ngComponentOutlet]="merchantHome.loaded()" />
    } @else {
      <h1 class="qv-unseen">Start</h1>
      @if (firstOdds.isTheirTurnOver()) {
        <carousel />
      } @else {
        <div class="slides qv-night"></div>
      }
      <div class="sb-sports-live-carousel"></div>
      @if (firstOdds.isTheirTurnOver()) {
        <top-five-live />
      }
      <!-- Below the first screen: the live odds above it come first. -->
      <ng-container [ngComponentOutlet]="topFive.loaded()" />
    }
  `,
  styles: `
    /* The slides' place */
    .slides {
      height: 7.75rem;
    }
  `,
})
export class HomeComponent {
  protected readonly firstOdds = inject(FirstOdds);
  private readonly authorizationService = inject(AuthorizationService);
  protected readonly isMerchant = toSignal(
    // After a login the kind of account comes with the user info, and the login state says nothing new.
    merge(this.authorizationService.isLoggedIn, this.authorizationService.lastLoginAt$).pipe(
      map(() => this.authorizationService.isLoggedInAsMerchant()),
    ),
  );
  protected readonly merchantHome = lazyCode(() =>
    import('../../shop/merchant-home/merchant-home.component').then((m) => m.MerchantHomeComponent),
  );
  protected readonly topFive = lazyCode(() =>
    import('../../sports/top-five/top-five.component').then((m) => m.TopFiveComponent),
  );

  constructor() {
    void this.firstOdds.idle.then(() => this.topFive.prepare());
    effect(() => {
      if (!this.isMerchant()) return;
      this.firstOdds.giveWay();
      void this.merchantHome.prepare();
    });
  }
}

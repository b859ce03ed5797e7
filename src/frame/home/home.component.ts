import { NgComponentOutlet } from '@angular/common';
import { Component, EnvironmentInjector, computed, effect, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { from, map, of } from 'rxjs';
import { FirstOdds } from '../../core/page/first-odds.service';
import { lazyCode } from '../../core/page/lazy-code';
import { UserType } from '../../records/account.enums';
import { AuthorizationService } from '../../session/authorization.service';
import { SbSportsLiveCarouselComponent } from '../../sports/live-carousel/sb-sports-live-carousel.component';

/** The start page. It shows highlights of the offer, or a start panel if a cashier is logged in. */
@Component({
  selector: 'page-home',
  imports: [NgComponentOutlet, SbSportsLiveCarouselComponent],
  template: `
    @if (isMerchant()) {
      <ng-container [ngComponentOutlet]="merchantHome.loaded()" />
    } @else {
      <h1 class="qv-unseen">Start</h1>
      @if (carousel.loaded(); as carousel) {
        <ng-container [ngComponentOutlet]="carousel" />
      } @else {
        <div class="slides qv-night"></div>
      }
      <div class="sb-sports-live-carousel"></div>
      <ng-container [ngComponentOutlet]="topFiveLive.loaded()" />
      <!-- This list is visible only after scrolling, so its code is loaded after the live odds above. -->
      <ng-container [ngComponentOutlet]="topFive.loaded()" />
    }
  `,
  styles: `
    /* Reserves the space of the slides until their code has loaded. */
    .slides {
      height: 7.75rem;
    }
  `,
})
export class HomeComponent {
  protected readonly firstOdds = inject(FirstOdds);
  private readonly injector = inject(EnvironmentInjector);
  private readonly session = toSignal(
    // The session's service is created only after the page has shown its first odds, so that the odds appear sooner.
    (this.firstOdds.isOver ? of(undefined) : from(this.firstOdds.turnOf('services'))).pipe(
      map(() => this.injector.get(AuthorizationService)),
    ),
  );
  protected readonly isMerchant = computed(() => this.session()?.userType() === UserType.merchant);
  protected readonly merchantHome = lazyCode(() =>
    import('../../shop/merchant-home/merchant-home.component').then((m) => m.MerchantHomeComponent),
  );
  protected readonly carousel = lazyCode(() =>
    import('../../sports/carousel/carousel.component').then((m) => m.CarouselComponent),
  );
  protected readonly topFiveLive = lazyCode(() =>
    import('../../sports/top-five/top-five-live.component').then((m) => m.TopFiveLiveComponent),
  );
  protected readonly topFive = lazyCode(() =>
    import('../../sports/top-five/top-five.component').then((m) => m.TopFiveComponent),
  );

  constructor() {
    void this.firstOdds.turnOf('slides').then(() => this.carousel.show());
    void this.firstOdds.turnOf('live').then(() => this.topFiveLive.show());
    void this.firstOdds.idle.then(() => this.topFive.show());
    effect(() => {
      if (!this.isMerchant()) return;
      this.firstOdds.startOtherParts();
      void this.merchantHome.show();
    });
  }
}

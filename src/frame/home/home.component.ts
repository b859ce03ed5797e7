import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { map } from 'rxjs';
import { CarouselComponent } from '../../sports/carousel/carousel.component';
import { AuthorizationService } from '../../session/authorization.service';
import { SbSportsLiveCarouselComponent } from '../../sports/live-carousel/sb-sports-live-carousel.component';
import { MerchantHomeComponent } from '../../shop/merchant-home/merchant-home.component';
import { TopFiveLiveComponent } from '../../sports/top-five/top-five-live.component';
import { TopFiveComponent } from '../../sports/top-five/top-five.component';

/** The start page: the offer's highlights, or the cashier's start panel. */
@Component({
  selector: 'page-home',
  imports: [
    CarouselComponent,
    MerchantHomeComponent,
    SbSportsLiveCarouselComponent,
    TopFiveComponent,
    TopFiveLiveComponent,
  ],
  template: `
    @if (isMerchant()) {
      @defer {
        <merchant-home />
      }
    } @else {
      <carousel />
      <div class="sb-sports-live-carousel"></div>
      <top-five-live />
      <!-- Below the first screen: the live odds above it come first. -->
      @defer (on idle) {
        <top-five />
      }
    }
  `,
})
export class HomeComponent {
  private readonly authorizationService = inject(AuthorizationService);
  protected readonly isMerchant = toSignal(
    this.authorizationService.isLoggedIn.pipe(map(() => this.authorizationService.isLoggedInAsMerchant())),
  );
}

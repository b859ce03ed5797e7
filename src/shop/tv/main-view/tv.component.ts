import { Component, effect, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';
import { followOffer } from '../shared/follow-offer';
import { sportOf } from '../shared/sport-parameter';
import { TvClockComponent } from '../shared/tv-clock.component';
import { TvInformationBarComponent } from '../shared/tv-information-bar.component';
import { SoonComponent } from './soon.component';
import { TvLiveNowComponent } from './tv-live-now.component';
import { TvTopFiveComponent } from './tv-top-five.component';

/** A shop's main screen. */
@Component({
  selector: 'tv',
  imports: [SoonComponent, TvClockComponent, TvInformationBarComponent, TvLiveNowComponent, TvTopFiveComponent],
  template: `
    <tv-live-now />
    <div class="halves">
      <soon />
      <tv-top-five />
    </div>
    <footer>
      <tv-clock />
      <tv-information-bar />
    </footer>
  `,
  styleUrl: './tv.component.css',
})
export class TvComponent {
  private readonly router = inject(Router);
  private readonly queryParams = toSignal(inject(ActivatedRoute).queryParamMap, { requireSync: true });
  /**
   * The live matches, loaded only if the URL contains `minutesToShift` with any value. The display switches to the
   * match tracker screen as soon as one of these matches has a tracker.
   */
  private readonly liveOffer = followOffer(() =>
    this.queryParams().get('minutesToShift')
      ? { live: true, sportId: sportOf(this.queryParams().get('sport')) }
      : undefined,
  );

  constructor() {
    effect(() => {
      if (this.liveOffer.matches().some(({ livescoreproId }) => !!livescoreproId))
        void this.router.navigate(['/en/3'], { queryParamsHandling: 'preserve' });
    });
  }
}

import { Component, computed, effect, inject, untracked } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router, RouterLink } from '@angular/router';
import { map } from 'rxjs';
import { GetInfoStatus, UserType } from '../../records/account.enums';
import { RedirectUrlService } from '../../core/page/redirect-url.service';
import { AuthorizationService } from '../../session/authorization.service';
import { NavigationService } from '../../session/navigation/navigation.service';
import { HtmlPipe } from '../../ui/pipes/html.pipe';
import { LoadingStateComponent } from '../../ui/views/loading-state.component';
import { TapOnceDirective } from '../../ui/views/tap-once.directive';
import { ContentTextComponent } from '../page/content-text.component';
import { PromotionId, findPromotion, readPromotions, safeWayOut } from './promotions';
import { WelcomePackageComponent } from './welcome-package.component';

/**
 * The page of one promotion. The advent calendar has a page of its own, which opens instead. If there is no such
 * promotion, the query parameter `url` may name a page to open.
 */
@Component({
  selector: 'promotion-details',
  imports: [
    ContentTextComponent,
    HtmlPipe,
    LoadingStateComponent,
    RouterLink,
    TapOnceDirective,
    WelcomePackageComponent,
  ],
  templateUrl: './promotion-details.component.html',
  styleUrl: './promotion-details.component.css',
})
export class PromotionDetailsComponent {
  private readonly router = inject(Router);
  private readonly redirectUrlService = inject(RedirectUrlService);
  private readonly navigationService = inject(NavigationService);
  private readonly route = inject(ActivatedRoute);
  private readonly params = toSignal(this.route.paramMap, { requireSync: true });
  private readonly query = toSignal(this.route.queryParamMap, { requireSync: true });

  /** Whether the page links to the registration, which refuses players who are logged in. */
  protected readonly canRegister = toSignal(
    inject(AuthorizationService).infoResponseSubject$.pipe(
      map((info) => info?.status !== GetInfoStatus.LOGGED || info.user_type !== UserType.player),
    ),
  );
  protected readonly promotionIds = PromotionId;
  protected readonly promotions = readPromotions();
  /** Position of the promotion in the list; -1 where the address names none. */
  protected readonly index = computed(() =>
    findPromotion(this.promotions.value() ?? [], this.params().get('id') ?? ''),
  );
  protected readonly promotion = computed(() => this.promotions.value()?.[this.index()]);
  private readonly wayOut = computed(() =>
    this.promotions.value() && this.index() === -1 ? safeWayOut(this.query().get('url')) : null,
  );
  private readonly isCalendar = computed(() => this.promotion()?.id === PromotionId.AdventCalendar);

  constructor() {
    effect(() => {
      const wayOut = this.wayOut();
      if (wayOut) untracked(() => this.redirectUrlService.redirectUrl(wayOut));
    });
    effect(() => {
      // The advent calendar replaces this page in the browser's history: going back would otherwise open this page,
      // which leads straight to the calendar again.
      if (this.isCalendar())
        untracked(() => void this.router.navigateByUrl('/pl/kalendarz-adwentowy', { replaceUrl: true }));
    });
  }

  protected register(): void {
    void this.navigationService.navigateToRegister();
  }
}

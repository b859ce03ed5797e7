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

  /** Whether to show links to the registration. Players who are logged in can't register. */
  protected readonly canRegister = toSignal(
    inject(AuthorizationService).infoResponseSubject$.pipe(
      map((info) => info?.status !== GetInfoStatus.LOGGED || info.user_type !== UserType.player),
    ),
  );
  protected readonly promotionIds = PromotionId;
  protected readonly promotions = readPromotions();
  /**
   * Position of the promotion in the list, or -1 if the text in the URL matches none. A number in the URL is used as it
   * is, even if the list is shorter.
   */
  protected readonly index = computed(() =>
    findPromotion(this.promotions.value() ?? [], this.params().get('id') ?? ''),
  );
  protected readonly promotion = computed(() => this.promotions.value()?.[this.index()]);
  /** The page that opens if the promotion doesn't exist. */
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
      // Replaces this page in the browser's history. Otherwise, going back from the calendar would redirect to the
      // calendar again.
      if (this.isCalendar())
        untracked(() => void this.router.navigateByUrl('/pl/kalendarz-adwentowy', { replaceUrl: true }));
    });
  }

  protected register(): void {
    void this.navigationService.navigateToRegister();
  }
}

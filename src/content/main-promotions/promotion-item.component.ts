/*
 * Draws one promotion as a tile that links to its details. The link carries the position, not an
 * id from the content: the tile with index 3 leads to "/pl/promocje/3", and `findPromotion` turns
 * that back into 3.
 */
import { Component, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import type { CmsPromotion } from '../../core/content/documents';
import { HtmlPipe } from '../../ui/pipes/html.pipe';
import { TapOnceDirective } from '../../ui/views/tap-once.directive';

@Component({
  selector: 'promotion-item',
  imports: [HtmlPipe, RouterLink, TapOnceDirective],
  template: `
    @if (cmsPromotion(); as promotion) {
      <a class="qv-night" appTapOnce routerLink="/pl/promocje/{{ index() }}">
        @if (promotion.backgroundUrl; as address) {
          <img [src]="address" alt="" />
        }
        <b translate="yes" [innerHTML]="promotion.title | html"></b>
        <span class="qv-cap">czytaj więcej</span>
      </a>
    }
  `,
  styles: `
    a {
      display: flex;
      flex-direction: column;
      justify-content: flex-end;
      gap: var(--qv-1);
      height: 100%;
      min-height: 10rem;
      padding: var(--qv-3);
      border-radius: var(--qv-r-lg);
      overflow: hidden;
    }
    img {
      flex: 1;
      min-height: 0;
      margin: calc(var(--qv-3) * -1) calc(var(--qv-3) * -1) 0;
      object-fit: cover;
      object-position: 80% 50%;
    }
    b {
      font-size: var(--qv-text-lg);
      line-height: 1.2;
      font-weight: var(--qv-bold);
    }
    span {
      font-size: var(--qv-text-sm);
      color: var(--qv-on-night-2);
    }
  `,
})
export class PromotionItemComponent {
  /**
   * Must be counted from 0 in the list that `readPromotions` returns, because the details page
   * looks the promotion up there. A position from a sorted or shortened copy would open another
   * promotion.
   */
  readonly index = input.required<number>();
  /**
   * Without a value, the tile stays empty.
   */
  readonly cmsPromotion = input<CmsPromotion>();
}

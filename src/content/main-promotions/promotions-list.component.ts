/*
 * Shows the promotions as a grid of tiles in two columns. One reading feeds both the tiles and the
 * page's loading state.
 */
import { Component } from '@angular/core';
import { ContentPageComponent } from '../page/content-page.component';
import { PromotionItemComponent } from './promotion-item.component';
import { readPromotions } from './promotions';

@Component({
  selector: 'promotions-list',
  imports: [ContentPageComponent, PromotionItemComponent],
  template: `
    <content-page heading="promocje" [document]="promotions" emptyText="Lista jest pusta">
      @if (promotions.value()?.length) {
        <div class="tiles">
          @for (promotion of promotions.value(); track $index) {
            <promotion-item [index]="$index" [cmsPromotion]="promotion" />
          }
        </div>
      }
    </content-page>
  `,
  styles: `
    .tiles {
      display: grid;
      grid-template-columns: repeat(2, minmax(0, 1fr));
      gap: var(--qv-3);
    }
  `,
})
export class PromotionsListComponent {
  /**
   * `readPromotions` drops incomplete promotions before `$index` is counted. The details page
   * reads its list the same way, so a position means the same promotion in both places.
   */
  protected readonly promotions = readPromotions();
}

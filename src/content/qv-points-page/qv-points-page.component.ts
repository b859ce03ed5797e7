import { Component, inject } from '@angular/core';
import { CmsService } from '../../core/content/cms.service';
import { ContentPageComponent } from '../page/content-page.component';
import { ContentTextComponent } from '../page/content-text.component';
import { readingTexts } from '../page/reading-texts';

@Component({
  selector: 'qv-points-page',
  imports: [ContentPageComponent, ContentTextComponent],
  template: `
    <content-page heading="qv punkty" [document]="description">
      @for (item of description.value(); track $index) {
        <article>
          <content-text [text]="item.content" />
          <content-text class="terms" [text]="item.terms" />
        </article>
      }
    </content-page>
  `,
  styles: `
    .terms {
      margin-top: var(--qv-3);
      font-size: var(--qv-text-sm);
      color: var(--qv-ink-2);
    }
  `,
})
export class QvPointsPageComponent {
  private readonly cmsService = inject(CmsService);
  protected readonly description = readingTexts(() => this.cmsService.getQvPoints());
}

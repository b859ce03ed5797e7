/*
 * Shows the texts about points, with the terms of each item in smaller type below it. Neither text
 * sets `hasOwnLook`, so both go through the strict mode of the HTML pipe. The `.terms` styles
 * apply because the class sits on an element of this template.
 */
import { Component } from '@angular/core';
import { ContentPageComponent } from '../page/content-page.component';
import { ContentTextComponent } from '../page/content-text.component';
import { readingTexts } from '../page/reading-texts';

@Component({
  selector: 'qv-points-page',
  imports: [ContentPageComponent, ContentTextComponent],
  template: `
    <content-page heading="qv punkty" [document]="description" emptyText="">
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
  protected readonly description = readingTexts((cmsService) => cmsService.getQvPoints());
}

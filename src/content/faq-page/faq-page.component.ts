import { Component } from '@angular/core';
import { ContentPageComponent } from '../page/content-page.component';
import { FaqEntryComponent } from './faq-entry.component';
import { readingTexts } from '../page/reading-texts';

@Component({
  selector: 'faq-page',
  imports: [ContentPageComponent, FaqEntryComponent],
  template: `
    <content-page heading="faq" [document]="faq">
      @for (category of faq.value(); track $index) {
        <section class="sb-faq">
          <h2>{{ category.category }}</h2>
          @for (entry of category.content; track $index) {
            <faq-entry [entry]="entry" [foldsByAnswer]="true" />
          }
        </section>
      }
    </content-page>
  `,
  styles: `
    h2 {
      padding-bottom: var(--qv-1);
      font-size: var(--qv-text-lg);
      font-weight: var(--qv-bold);
    }
  `,
})
export class FaqPageComponent {
  protected readonly faq = readingTexts((cmsService) => cmsService.getFaq());
}

/*
 * Shows the privacy policy as a series of titled sections. One reading gives the loop its items
 * and the page its loading state. The sections get no number, so they have no "#reg-" targets to
 * link to.
 */
import { Component } from '@angular/core';
import { ContentPageComponent } from '../page/content-page.component';
import { ContentSectionComponent } from '../page/content-section.component';
import { ContentTextComponent } from '../page/content-text.component';
import { readingTexts } from '../page/reading-texts';

@Component({
  selector: 'privacy-policy-page',
  imports: [ContentPageComponent, ContentSectionComponent, ContentTextComponent],
  template: `
    <content-page heading="polityka prywatności" [document]="description">
      @for (item of description.value(); track $index) {
        <content-section [heading]="item.title"><content-text [text]="item.content" /></content-section>
      }
    </content-page>
  `,
})
export class PrivacyPolicyPageComponent {
  /**
   * `readingTexts` calls `inject`, so it must run while the component is being created, as in this
   * initializer.
   */
  protected readonly description = readingTexts((cmsService) => cmsService.getPrivacyPolicy());
}

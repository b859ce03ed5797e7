import { Component } from '@angular/core';
import { ContentPageComponent } from '../page/content-page.component';
import { ContentTextComponent } from '../page/content-text.component';
import { readingTexts } from '../page/reading-texts';

@Component({
  selector: 'about-us-page',
  imports: [ContentPageComponent, ContentTextComponent],
  template: `
    <content-page heading="O nas" [document]="description">
      @for (item of description.value(); track $index) {
        <content-text [text]="item.content" />
      }
    </content-page>
  `,
})
export class AboutUsPageComponent {
  protected readonly description = readingTexts((cmsService) => cmsService.getAboutUs());
}

import { Component, inject } from '@angular/core';
import { CmsService } from '../../core/content/cms.service';
import { ContentPageComponent } from '../page/content-page.component';
import { ContentTextComponent } from '../page/content-text.component';
import { readingTexts } from '../page/reading-texts';

@Component({
  selector: 'about-us-page',
  imports: [ContentPageComponent, ContentTextComponent],
  template: `
    <content-page heading="O nas" [document]="description" emptyText=" Brak opisu ">
      @for (item of description.value(); track $index) {
        <content-text [text]="item.content" />
      }
    </content-page>
  `,
})
export class AboutUsPageComponent {
  private readonly cmsService = inject(CmsService);
  protected readonly description = readingTexts(() => this.cmsService.getAboutUs());
}

import { Component, inject } from '@angular/core';
import { CmsService } from '../../core/content/cms.service';
import { ContentPageComponent } from '../page/content-page.component';
import { ContentTextComponent } from '../page/content-text.component';
import { readingTexts } from '../page/reading-texts';

@Component({
  selector: 'how-to-play-page',
  imports: [ContentPageComponent, ContentTextComponent],
  template: `
    <content-page heading="Jak grać?" [document]="description" emptyText=" Brak opisu ">
      @for (item of description.value(); track $index) {
        <content-text [text]="item.content" [hasOwnLook]="true" />
      }
    </content-page>
  `,
})
export class HowToPlayPageComponent {
  private readonly cmsService = inject(CmsService);
  protected readonly description = readingTexts(() => this.cmsService.getHowToPlay());
}

import { Component } from '@angular/core';
import { ContentPageComponent } from '../page/content-page.component';
import { ContentTextComponent } from '../page/content-text.component';
import { readingTexts } from '../page/reading-texts';

@Component({
  selector: 'how-to-play-page',
  imports: [ContentPageComponent, ContentTextComponent],
  template: `
    <content-page heading="Jak grać?" [document]="description">
      @for (item of description.value(); track $index) {
        <content-text [text]="item.content" [hasOwnLook]="true" />
      }
    </content-page>
  `,
})
export class HowToPlayPageComponent {
  protected readonly description = readingTexts((cmsService) => cmsService.getHowToPlay());
}

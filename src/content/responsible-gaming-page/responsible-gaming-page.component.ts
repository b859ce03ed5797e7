/*
 * Shows the texts about responsible gaming one below another, without section headings or anchors.
 * Until the reading has a value, the loop is empty and the page shows its loading state.
 */
import { Component } from '@angular/core';
import { ContentPageComponent } from '../page/content-page.component';
import { ContentTextComponent } from '../page/content-text.component';
import { readingTexts } from '../page/reading-texts';

@Component({
  selector: 'responsible-gaming-page',
  imports: [ContentPageComponent, ContentTextComponent],
  template: `
    <content-page heading="odpowiedzialna gra" [document]="description">
      @for (item of description.value(); track $index) {
        <content-text [text]="item.content" />
      }
    </content-page>
  `,
})
export class ResponsibleGamingPageComponent {
  /**
   * Also passed whole to `content-page`, which needs its state and its `reload`.
   */
  protected readonly description = readingTexts((cmsService) => cmsService.getResponsibleGaming());
}

import { Component, inject } from '@angular/core';
import { CmsService } from '../../core/content/cms.service';
import { ContentPageComponent } from '../page/content-page.component';
import { ContentTextComponent } from '../page/content-text.component';
import { readingTexts } from '../page/reading-texts';

@Component({
  selector: 'responsible-gaming-page',
  imports: [ContentPageComponent, ContentTextComponent],
  template: `
    <content-page heading="odpowiedzialna gra" [document]="description" emptyText=" Brak opisu ">
      @for (item of description.value(); track $index) {
        <content-text [text]="item.content" />
      }
    </content-page>
  `,
})
export class ResponsibleGamingPageComponent {
  private readonly cmsService = inject(CmsService);
  protected readonly description = readingTexts(() => this.cmsService.getResponsibleGaming());
}

import { Component, inject } from '@angular/core';
import { CmsService } from '../../core/content/cms.service';
import { RegulationsType } from '../../records/account.enums';
import { LoadingStateComponent } from '../../ui/views/loading-state.component';
import { RegulationsListComponent } from './regulations-list.component';
import { RegulationsNavComponent } from './regulations-nav.component';
import { readingTexts } from '../page/reading-texts';

@Component({
  selector: 'regulations-main',
  imports: [LoadingStateComponent, RegulationsListComponent, RegulationsNavComponent],
  templateUrl: './regulations-main.component.html',
})
export class RegulationsMainComponent {
  private readonly cmsService = inject(CmsService);
  protected readonly regulations = readingTexts(() => this.cmsService.getRegulations(this.type));

  get type(): RegulationsType {
    return RegulationsType.main;
  }
}

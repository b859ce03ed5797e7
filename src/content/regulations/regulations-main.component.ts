/*
 * Loads one kind of terms, chosen by the `type` getter. The page with the special rules extends
 * this class and replaces just that getter.
 */
import { Component } from '@angular/core';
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
  protected readonly regulations = readingTexts((cmsService) => cmsService.getRegulations(this.type));

  /**
   * Must stay a getter. Field initializers of this class run before those of a subclass, so an
   * overriding field wouldn't have its value yet, while an overriding getter already works.
   */
  get type(): RegulationsType {
    return RegulationsType.main;
  }
}

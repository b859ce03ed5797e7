/*
 * Reuses the loading and the template of the main terms for the special rules. The decorator
 * repeats the imports and the template because Angular doesn't inherit them from the parent
 * component.
 */
import { Component } from '@angular/core';
import { RegulationsType } from '../../records/account.enums';
import { LoadingStateComponent } from '../../ui/views/loading-state.component';
import { RegulationsListComponent } from './regulations-list.component';
import { RegulationsMainComponent } from './regulations-main.component';
import { RegulationsNavComponent } from './regulations-nav.component';

@Component({
  selector: 'regulations-special-rules',
  imports: [LoadingStateComponent, RegulationsListComponent, RegulationsNavComponent],
  templateUrl: './regulations-main.component.html',
})
export class RegulationsSpecialRulesComponent extends RegulationsMainComponent {
  /**
   * The inherited `regulations` field reads `this.type`, so this value decides which texts are
   * loaded.
   */
  override get type(): RegulationsType {
    return RegulationsType.special;
  }
}

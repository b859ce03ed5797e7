import { Component, inject } from '@angular/core';
import { EMPTY, combineLatest, map } from 'rxjs';
import { RegulationsListComponent } from '../../content/regulations/regulations-list.component';
import { CmsService } from '../../core/content/cms.service';
import { reading } from '../../core/requests/loaded';
import { RegulationsType } from '../../records/account.enums';
import { ModalComponent } from '../../ui/dialogs/modal.component';
import { loadCleaner } from '../../ui/pipes/html.pipe';
import { LoadingStateComponent } from '../../ui/views/loading-state.component';
import { type DialogText, TerminalLinksService, dialogTexts } from './terminal-links.service';

/**
 * Shows a text, such as the terms, on top of the dialog or form that links to it, so that the customer doesn't lose
 * what he has typed.
 */
@Component({
  selector: 'dialog-text',
  imports: [LoadingStateComponent, ModalComponent, RegulationsListComponent],
  template: `
    @if (links.text(); as text) {
      <app-modal (closeEvent)="links.text.set(undefined)">
        <span class="modal-header">{{ headings[text] }}</span>
        <div class="modal-context">
          @if (entries.value(); as list) {
            <regulations-list [regulations]="list" />
          }
          <loading-state [of]="entries.state()" (retry)="entries.reload()" />
        </div>
      </app-modal>
    }
  `,
})
export class DialogTextComponent {
  private readonly cms = inject(CmsService);
  protected readonly links = inject(TerminalLinksService);
  protected readonly headings = dialogTexts;
  protected readonly entries = reading({
    params: () => this.links.text(),
    read: (text) => (text ? combineLatest([this.read(text), loadCleaner()]).pipe(map(([list]) => list)) : EMPTY),
  });

  private read(text: DialogText) {
    if (text === 'regulamin') return this.cms.getRegulations(RegulationsType.main);
    return text === 'polityka-prywatnosci' ? this.cms.getPrivacyPolicy() : this.cms.getResponsibleGaming();
  }
}

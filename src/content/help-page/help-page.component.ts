import { Component, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { LiveChatService } from '../../session/live-chat.service';
import { config } from '../../environments/config';
import { AppType } from '../../records/app.enums';
import { operatorCompany } from '../../environments/operator-company';
import { TapOnceDirective } from '../../ui/views/tap-once.directive';
import { LoadingStateComponent } from '../../ui/views/loading-state.component';
import { FaqEntryComponent } from '../faq-page/faq-entry.component';
import { readingTexts } from '../page/reading-texts';

/** Shows how to contact the operator's support, and frequently asked questions. */
@Component({
  selector: 'help-page',
  imports: [FaqEntryComponent, LoadingStateComponent, RouterLink, TapOnceDirective],
  templateUrl: './help-page.component.html',
  styleUrls: ['../page/full-page.css', './help-page.component.css'],
})
export class HelpPageComponent {
  protected readonly chat = inject(LiveChatService);
  /** Customers can't write e-mails at a terminal. */
  protected readonly hasMail = config.app !== AppType.terminal;
  protected readonly helpEmail = operatorCompany.helpEmail;
  protected readonly faq = readingTexts((cmsService) => cmsService.getHelpFaq());

  constructor() {
    this.chat.prepare();
  }

  openChat(): void {
    void this.chat.open();
  }
}

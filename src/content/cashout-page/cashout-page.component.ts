import { Component, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { NavigationService } from '../../session/navigation/navigation.service';
import { isPersonLoggedIn } from '../../session/person-here';
import { LoadingStateComponent } from '../../ui/views/loading-state.component';
import { HtmlPipe } from '../../ui/pipes/html.pipe';
import { ContentTextComponent } from '../page/content-text.component';
import { readingTexts } from '../page/reading-texts';

/** Shows the operator's explanation of early cash-out. */
@Component({
  selector: 'cashout-page',
  imports: [ContentTextComponent, HtmlPipe, LoadingStateComponent, RouterLink],
  templateUrl: './cashout-page.component.html',
  styleUrls: ['../page/full-page.css', './cashout-page.component.css'],
})
export class CashoutPageComponent {
  private readonly navigationService = inject(NavigationService);
  protected readonly isPersonHere = isPersonLoggedIn();
  protected readonly description = readingTexts((cmsService) => cmsService.getCashout());

  protected logIn(): void {
    void this.navigationService.navigateToLogin();
  }
}

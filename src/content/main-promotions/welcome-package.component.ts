/*
 * Presents the offer it is given and injects no services. Its parent supplies the promotion and
 * whether registration is possible, and hears about a registration through an output.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, input, output, signal } from '@angular/core';
import type { CmsPromotion } from '../../core/content/documents';
import { HtmlPipe } from '../../ui/pipes/html.pipe';
import { TapOnceDirective } from '../../ui/views/tap-once.directive';
import { ContentTextComponent } from '../page/content-text.component';

/** The welcome offer for new players, with buttons that open the registration. */
@Component({
  selector: 'welcome-package',
  imports: [ContentTextComponent, HtmlPipe, NgTemplateOutlet, TapOnceDirective],
  templateUrl: './welcome-package.component.html',
  styleUrl: './welcome-package.component.css',
})
export class WelcomePackageComponent {
  readonly promotion = input.required<CmsPromotion>();
  /**
   * Can be undefined as well as false. In the details page, the value is undefined until the
   * account information arrives.
   */
  readonly canRegister = input<boolean>();
  readonly registered = output();
  /**
   * The terms start hidden, and this state is lost when the component is destroyed.
   */
  protected readonly areTermsShown = signal(false);

  toggleTabActive(): void {
    this.areTermsShown.update((isShown) => !isShown);
  }
}

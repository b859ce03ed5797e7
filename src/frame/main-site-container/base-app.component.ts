import { DOCUMENT, Directive, Injector, effect, inject } from '@angular/core';
import { Router } from '@angular/router';
import { ExternalCommunication } from '../../core/page/external-communication';
import { FirstOdds } from '../../core/page/first-odds.service';
import { FocusKeeper } from '../../core/page/focus-keeper.service';
import { HeaderManagerService } from '../../offer/addresses/header-manager.service';
import { NavigationDirectionService } from '../../session/navigation/navigation-direction.service';
import { OldUrlRedirectorService } from '../../offer/addresses/old-url-redirector.service';
import { NavigationService } from '../../session/navigation/navigation.service';
import { PageScrollManagerService } from '../../session/navigation/page-scroll-manager.service';

/**
 * Base class of the app's root component, except on top displays and TVs. It handles messages from iframes, hides the
 * splash screen and creates some services.
 */
@Directive()
export abstract class BaseAppComponent extends ExternalCommunication {
  protected readonly document = inject(DOCUMENT);
  protected readonly navigationDirectionService = inject(NavigationDirectionService);
  protected readonly pageScrollManagerService = inject(PageScrollManagerService);
  protected readonly router = inject(Router);
  protected readonly firstOdds = inject(FirstOdds);
  private splashScreenDetectionId: ReturnType<typeof setInterval> | false = false;

  constructor() {
    super();
    this.detectSplashScreen();
    const injector = inject(Injector);
    void this.firstOdds.turnOf('services').then(() => {
      for (const service of [NavigationService, HeaderManagerService, OldUrlRedirectorService, FocusKeeper])
        injector.get<unknown>(service);
    });
  }

  /** Marks the header when the page has been scrolled. Unused so far: no edition's styles contain this mark. */
  onScrollEvent(): void {
    this.document.querySelector('header')?.classList.toggle('is-moved', scrollY > 0);
  }

  externalNavigateToUrl({ url }: { url: string }): void {
    void this.router.navigateByUrl(url);
  }

  /**
   * Hides the splash screen when the first odds are shown, or when every container with the class "initial" has
   * content.
   */
  private detectSplashScreen(): void {
    const splash = this.document.querySelector('.qv-splash');
    if (!splash) return;
    effect(() => this.firstOdds.areDrawn() && splash.classList.add('is-loaded'));
    this.splashScreenDetectionId = setInterval(() => {
      if (!this.splashScreenDetectionId || this.document.querySelector('.initial:empty')) return;
      splash.classList.add('is-loaded');
      clearInterval(this.splashScreenDetectionId);
      this.splashScreenDetectionId = false;
    }, 1000);
  }
}

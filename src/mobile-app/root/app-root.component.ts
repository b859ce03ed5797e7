import { Component, ViewEncapsulation, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { RouterOutlet } from '@angular/router';
import { AppVersionService } from '../../core/app-version/app-version.service';
import { GeoBlockingComponent } from '../../frame/geo-blocking/geo-blocking.component';
import { BaseAppComponent } from '../../frame/main-site-container/base-app.component';
import { MainMobileContainerComponent } from '../../frame/main-site-container/main-mobile-container.component';
import { MobileMenuBottomComponent } from '../../frame/main-site-container/mobile-menu-bottom.component';
import { WideFrameService } from '../../frame/main-site-container/wide-frame.service';
import { PageLoadingBarComponent } from '../../frame/page-loading-bar/page-loading-bar.component';
import { SnackbarHostComponent } from '../../ui/snackbar/snackbar-host.component';
import { NavigationService } from '../../session/navigation/navigation.service';
import { native } from '../../native/bridge';
import { ConnectionNoticeComponent } from '../../offer/odds/connection-notice.component';
import { edition } from '../edition';

@Component({
  selector: 'app-root',
  imports: [
    ConnectionNoticeComponent,
    RouterOutlet,
    GeoBlockingComponent,
    MainMobileContainerComponent,
    MobileMenuBottomComponent,
    PageLoadingBarComponent,
    SnackbarHostComponent,
  ],
  templateUrl: './app-root.component.html',
  styleUrl: './app-root.component.css',
  // The body's classes belong to the whole page.
  encapsulation: ViewEncapsulation.None,
})
export class AppRootComponent extends BaseAppComponent {
  // Held so that they work from the start.
  private readonly appVersionService = inject(AppVersionService);
  private readonly navigationService = inject(NavigationService);
  protected readonly frame = inject(WideFrameService);
  protected readonly appBlocked = toSignal(this.appVersionService.blockApp, { requireSync: true });

  constructor() {
    super();
    const model = native.device?.model.replace(/\s/g, '-');
    if (model) this.document.body.classList.add(model);
    edition.start?.();
  }

  /** The phone's header stays as it is. */
  override onScrollEvent(): void {
    return;
  }
}

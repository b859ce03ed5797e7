import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { AppVersionService } from '../../core/app-version/app-version.service';
import { ConnectionNoticeComponent } from '../../offer/odds/connection-notice.component';
import { GeoBlockingComponent } from '../geo-blocking/geo-blocking.component';
import { PageLoadingBarComponent } from '../page-loading-bar/page-loading-bar.component';
import { MobileMenuBottomComponent } from '../menus/mobile-menu-bottom.component';
import { WideFrameService } from './wide-frame.service';

/**
 * Contains the bottom menu, the loading bar and notices for all pages. When the app starts, this component has to wait,
 * because the page with the odds is more urgent.
 */
@Component({
  selector: 'page-frame',
  imports: [ConnectionNoticeComponent, GeoBlockingComponent, MobileMenuBottomComponent, PageLoadingBarComponent],
  template: `
    <page-loading-bar />
    <geo-blocking />
    <connection-notice />
    @if (!frame.isWide()) {
      <mobile-menu-bottom [appBlocked]="appBlocked()" />
    }
  `,
  // Without `display: contents`, the connection notice would stick to this component's box instead of the lower edge of
  // the page.
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class PageFrameComponent {
  protected readonly frame = inject(WideFrameService);
  protected readonly appBlocked = toSignal(inject(AppVersionService).blockApp, { requireSync: true });
}

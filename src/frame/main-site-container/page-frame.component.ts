import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { AppVersionService } from '../../core/app-version/app-version.service';
import { ConnectionNoticeComponent } from '../../offer/odds/connection-notice.component';
import { GeoBlockingComponent } from '../geo-blocking/geo-blocking.component';
import { PageLoadingBarComponent } from '../page-loading-bar/page-loading-bar.component';
import { MobileMenuBottomComponent } from '../menus/mobile-menu-bottom.component';
import { WideFrameService } from './wide-frame.service';

/** What is shown over every page, apart from the header. It is rendered after the start page's first odds. */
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
  // This component has no box of its own, so that the connection notice sticks to the lower edge of the whole page.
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

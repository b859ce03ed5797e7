import { Component, ViewEncapsulation, inject, signal } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { BaseAppComponent } from '../../frame/main-site-container/base-app.component';
import { MainMobileContainerComponent } from '../../frame/main-site-container/main-mobile-container.component';
import { PageFrameComponent } from '../../frame/main-site-container/page-frame.component';
import { LogoutService } from '../../account/login/logout/logout.service';
import { LogoutCoverComponent } from '../../account/login/logout/logout-cover.component';
import { SnackbarHostComponent } from '../../ui/snackbar/snackbar-host.component';
import { native } from '../../native/bridge';
import { edition } from '../edition';

@Component({
  selector: 'app-root',
  imports: [
    LogoutCoverComponent,
    MainMobileContainerComponent,
    PageFrameComponent,
    RouterOutlet,
    SnackbarHostComponent,
  ],
  templateUrl: './app-root.component.html',
  styleUrl: './app-root.component.css',
  // These styles also apply to the `<body>`, which is outside this component.
  encapsulation: ViewEncapsulation.None,
})
export class AppRootComponent extends BaseAppComponent {
  protected readonly isFrameWanted = signal(false);
  protected readonly logout = inject(LogoutService);

  constructor() {
    super();
    const model = native.device?.model.replace(/\s/g, '-');
    if (model) this.document.body.classList.add(model);
    edition.start?.();
    void this.firstOdds.turnOf('frame').then(() => this.isFrameWanted.set(true));
  }

  /** Unused so far, and does nothing: no edition's header changes when the page is scrolled. */
  override onScrollEvent(): void {
    return;
  }
}

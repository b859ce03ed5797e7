import { Component, ViewEncapsulation } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { MainMobileContainerComponent } from '../../modules/main-site-container/main-mobile-container.component';
import { MobileMenuBottomComponent } from '../../modules/main-site-container/mobile-menu-bottom.component';
import { PageLoadingBarComponent } from '../../modules/page-loading-bar/page-loading-bar.component';
import { SnackbarHostComponent } from '../../modules/snackbar/snackbar-host.component';

@Component({
  selector: 'app-root',
  imports: [
    RouterOutlet,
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
export class AppRootComponent {
  constructor() {
    document.querySelector('.qv-splash')?.classList.add('is-loaded');
  }
}

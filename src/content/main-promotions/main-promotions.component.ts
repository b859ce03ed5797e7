import { Component } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { keepBottomMenu } from '../page/page-holds';

@Component({
  selector: 'main-promotions',
  imports: [RouterOutlet],
  template: '<router-outlet />',
  styles: `
    :host {
      display: block;
      min-height: calc(100vh - 6.125rem - var(--qv-bottom-bar));
      background: var(--qv-surface);
    }
  `,
})
export class MainPromotionsComponent {
  constructor() {
    keepBottomMenu();
  }
}

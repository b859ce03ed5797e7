import { Component } from '@angular/core';
import { RouterOutlet } from '@angular/router';

@Component({
  selector: 'app-root',
  imports: [RouterOutlet],
  template: `
    <router-outlet name="modal" />
    <main class="initial"><router-outlet /></main>
  `,
})
export class AppRootComponent {
  constructor() {
    document.querySelector('.qv-splash')?.classList.add('is-loaded');
  }
}

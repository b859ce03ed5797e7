/*
 * Frames the two kinds of terms with a common heading and a strip of links, and shows the chosen
 * one in the outlet. This component stays while the player switches between them, so the hold on
 * the bottom bar isn't released in between.
 */
import { Component } from '@angular/core';
import { RouterLink, RouterLinkActive, RouterOutlet } from '@angular/router';
import { keepBottomMenu } from '../page/page-holds';

@Component({
  selector: 'regulations',
  imports: [RouterLink, RouterLinkActive, RouterOutlet],
  template: `
    <h1 class="qv-title"><span class="qv-cap">regulamin</span></h1>
    <nav class="qv-strip" aria-label="Regulamin">
      <a routerLink="/pl/regulamin/start" routerLinkActive="is-active" ariaCurrentWhenActive="page">
        <span class="qv-cap">zakłady</span>
      </a>
      <a routerLink="/pl/regulamin/zasady-specjalne" routerLinkActive="is-active" ariaCurrentWhenActive="page">
        Specjalne zakłady dla sportów
      </a>
    </nav>
    <router-outlet />
  `,
  styleUrl: '../page/full-page.css',
})
export class RegulationsComponent {
  constructor() {
    keepBottomMenu();
  }
}

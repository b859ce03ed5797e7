/*
 * Shows the links to deposits and withdrawals, and keeps the bottom menu blocked for as long as
 * this component lives.
 */
import { Component, DestroyRef, inject } from '@angular/core';
import { RouterLink, RouterLinkActive } from '@angular/router';
import { MobileMenuBottomService } from '../../core/page/mobile-menu-bottom.service';

@Component({
  selector: 'payments-menu',
  imports: [RouterLink, RouterLinkActive],
  template: `
    <h1 class="qv-title">Płatności</h1>
    <nav class="qv-seg" aria-label="Płatności">
      <a routerLink="/pl/platnosci/wplata" routerLinkActive="is-active" ariaCurrentWhenActive="page">Depozyty</a>
      <a routerLink="/pl/platnosci/wypłata" routerLinkActive="is-active" ariaCurrentWhenActive="page">Wypłaty</a>
    </nav>
  `,
  styles: `
    :host {
      display: block;
      padding-bottom: var(--qv-3);
      background: var(--qv-surface);
    }
    .qv-seg {
      margin: var(--qv-2) var(--qv-4) 0;
    }
  `,
})
export class PaymentsMenuComponent {
  constructor() {
    const bottomMenu = inject(MobileMenuBottomService);
    bottomMenu.setBlockBottomMenu(true);
    // The block is kept in a service, so it would outlast this component if it weren't lifted
    // here. It ends up false whatever it was before.
    inject(DestroyRef).onDestroy(() => bottomMenu.setBlockBottomMenu(false));
  }
}

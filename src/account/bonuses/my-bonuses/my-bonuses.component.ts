import { Component } from '@angular/core';
import { RouterLink, RouterLinkActive, RouterOutlet } from '@angular/router';
import { AccountMenuComponent } from '../../account-menu/account-menu.component';

/**
 * The bonus pages that the account menu links to. The page in `../balance` lists the same bonuses, but no menu links to
 * it.
 */
@Component({
  selector: 'my-bonuses',
  imports: [AccountMenuComponent, RouterLink, RouterLinkActive, RouterOutlet],
  template: `
    <account-menu />
    <nav class="qv-seg" aria-label="Bonusy">
      <a routerLink="/pl/moje-bonusy/dostępny" routerLinkActive="is-active" ariaCurrentWhenActive="page">Dostępny</a>
      <a routerLink="/pl/moje-bonusy/wygasły" routerLinkActive="is-active" ariaCurrentWhenActive="page">Wygasły</a>
    </nav>
    <router-outlet />
  `,
  styles: `
    .qv-seg {
      margin: var(--qv-3) var(--qv-4);
    }
  `,
})
export class MyBonusesComponent {}

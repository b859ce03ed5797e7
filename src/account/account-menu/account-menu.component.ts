import { Component, DestroyRef, inject } from '@angular/core';
import { RouterLink, RouterLinkActive } from '@angular/router';
import { MobileMenuBottomService } from '../../core/page/mobile-menu-bottom.service';
import { TapOnceDirective } from '../../ui/views/tap-once.directive';

/** Leads between the pages of a player's account, wherever they lie. */
@Component({
  selector: 'account-menu',
  imports: [RouterLink, RouterLinkActive, TapOnceDirective],
  template: `
    <h1 class="qv-title">Panel użytkownika</h1>
    <nav class="qv-strip" aria-label="Panel użytkownika">
      @for (entry of entries; track entry.url) {
        <a
          #link
          appTapOnce
          routerLinkActive="is-active"
          ariaCurrentWhenActive="page"
          [routerLink]="entry.url"
          (isActiveChange)="$event && link.scrollIntoView({ block: 'nearest', inline: 'center' })"
        >
          {{ entry.name }}
        </a>
      }
    </nav>
  `,
  styles: `
    :host {
      display: block;
      background: var(--qv-surface);
    }
  `,
})
export class AccountMenuComponent {
  protected readonly entries = [
    { name: 'Informacje', url: '/pl/ustawienia/profil' },
    { name: 'Edytuj', url: '/pl/ustawienia/edytuj-profil' },
    { name: 'Hasło', url: '/pl/ustawienia/zmien-haslo-i-pin' },
    { name: 'Bonusy', url: '/pl/moje-bonusy/dostępny' },
    { name: 'Dokumenty', url: '/pl/ustawienia/moje-documenty-mobile' },
    { name: 'Historia płatnosci', url: '/pl/platnosci/historia' },
    { name: 'Oczekujące wypłaty', url: '/pl/platnosci/oczekujace-wyplaty' },
    { name: 'Odpowiedzialna gra', url: '/pl/ustawienia/odpowiedzialna-gra' },
  ] as const;

  constructor() {
    const bottomMenu = inject(MobileMenuBottomService);
    bottomMenu.setBlockBottomMenu(true);
    inject(DestroyRef).onDestroy(() => bottomMenu.setBlockBottomMenu(false));
  }
}

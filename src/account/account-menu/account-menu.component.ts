import { Component, DestroyRef, ElementRef, afterRenderEffect, inject } from '@angular/core';
import { Router, RouterLink, isActive } from '@angular/router';
import { MobileMenuBottomService } from '../../core/page/mobile-menu-bottom.service';
import { TapOnceDirective } from '../../ui/views/tap-once.directive';

@Component({
  selector: 'account-menu',
  imports: [RouterLink, TapOnceDirective],
  template: `
    <h1 class="qv-title">Panel użytkownika</h1>
    <nav class="qv-strip" aria-label="Panel użytkownika">
      @for (entry of entries; track entry.url) {
        <a
          appTapOnce
          [class.is-active]="entry.isActive()"
          [attr.aria-current]="entry.isActive() ? 'page' : null"
          [routerLink]="entry.url"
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
  private readonly router = inject(Router);
  protected readonly entries = [
    { name: 'Informacje', url: '/pl/ustawienia/profil' },
    { name: 'Edytuj', url: '/pl/ustawienia/edytuj-profil' },
    { name: 'Hasło', url: '/pl/ustawienia/zmien-haslo-i-pin' },
    { name: 'Bonusy', url: '/pl/moje-bonusy/dostępny', section: '/pl/moje-bonusy' },
    { name: 'Dokumenty', url: '/pl/ustawienia/moje-documenty-mobile' },
    { name: 'Historia płatnosci', url: '/pl/platnosci/historia' },
    { name: 'Oczekujące wypłaty', url: '/pl/platnosci/oczekujace-wyplaty' },
    { name: 'Odpowiedzialna gra', url: '/pl/ustawienia/odpowiedzialna-gra' },
  ].map((entry) => ({
    ...entry,
    isActive: isActive(entry.section ?? entry.url, this.router, { queryParams: 'ignored' }),
  }));

  constructor() {
    const element: HTMLElement = inject(ElementRef).nativeElement;
    afterRenderEffect(() => {
      if (this.entries.some((entry) => entry.isActive()))
        element.querySelector('.is-active')?.scrollIntoView({ block: 'nearest', inline: 'center' });
    });
    const bottomMenu = inject(MobileMenuBottomService);
    bottomMenu.setBlockBottomMenu(true);
    inject(DestroyRef).onDestroy(() => bottomMenu.setBlockBottomMenu(false));
  }
}

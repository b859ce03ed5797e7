import { Component, DestroyRef, inject } from '@angular/core';
import { RouterLink, RouterOutlet } from '@angular/router';
import { MainSiteContainerService } from '../../core/page/main-site-container.service';
import { TapOnceDirective } from '../../ui/views/tap-once.directive';

const TILES = [
  { text: 'wirtualna piłka nożna', icon: 'soccer-ball', link: '/pl/sporty-wirtualne/pilka-nozna' },
  { text: 'wirtualne wyścigi', icon: 'steering-wheel', link: '/pl/sporty-wirtualne/wyscigi' },
  { text: 'wirtualny tenis', icon: 'tennis-racket', link: '/pl/sporty-wirtualne/tenis' },
];

@Component({
  selector: 'virtual-sports-root',
  imports: [RouterLink, RouterOutlet, TapOnceDirective],
  template: `
    <h1 class="qv-title">Sporty wirtualne</h1>
    <nav aria-label="Sporty wirtualne">
      @for (tile of tiles; track tile.link) {
        <a class="qv-night" appTapOnce [routerLink]="tile.link">
          <img class="qv-ico" src="img/icons/{{ tile.icon }}.svg" alt="" />
          <span class="qv-cap">{{ tile.text }}</span>
          <img class="qv-ico" src="img/icons/play-button.svg" alt="" />
        </a>
      }
    </nav>
    <router-outlet />
  `,
  styleUrl: '../page/full-page.css',
  styles: `
    nav {
      display: grid;
      gap: var(--qv-2);
      padding: var(--qv-3) var(--qv-4);
    }
    a {
      display: flex;
      align-items: center;
      gap: var(--qv-3);
      min-height: 4.5rem;
      padding: var(--qv-3) var(--qv-4);
      border-radius: var(--qv-r-lg);
      font-size: var(--qv-text-lg);
      font-weight: var(--qv-bold);
    }
    span {
      flex: 1;
    }
    .qv-ico {
      width: 2rem;
      height: 2rem;
    }
  `,
})
export class VirtualSportsRootComponent {
  protected readonly tiles = TILES;

  constructor() {
    const { hideColumns } = inject(MainSiteContainerService);
    hideColumns.next(true);
    inject(DestroyRef).onDestroy(() => hideColumns.next(false));
  }
}

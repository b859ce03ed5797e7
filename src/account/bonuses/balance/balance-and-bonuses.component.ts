import { Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationStart, Router } from '@angular/router';
import { PageScrollManagerService } from '../../../session/navigation/page-scroll-manager.service';
import { BonusQueueComponent } from './bonus-queue.component';
import { FreespinQueueComponent } from './freespin-queue.component';
import { ProfileDetailsComponent } from './profile-details.component';
import { SettingsMyBonusesComponent } from './settings-my-bonuses.component';

/**
 * A breakdown of the player's money, his free spins, and his queued and granted bonuses. No menu leads here: the bonus
 * pages that players know are in `../my-bonuses`.
 */
@Component({
  selector: 'balance-and-bonuses',
  imports: [BonusQueueComponent, FreespinQueueComponent, ProfileDetailsComponent, SettingsMyBonusesComponent],
  template: `
    <h2 class="qv-title">Saldo i bonusy</h2>
    <profile-details />
    <freespin-queue />
    <bonus-queue />
    <my-bonuses />
  `,
  // While a list loads, the lists below it stay hidden: its rows would push their buttons away just as the player taps
  // one.
  styles: `
    :host > :has(.qv-preloader) ~ * {
      visibility: hidden;
    }
    h2 {
      padding-bottom: var(--qv-2);
      background: var(--qv-surface);
    }
  `,
})
export class BalanceAndBonusesComponent {
  constructor() {
    const pageScrollManager = inject(PageScrollManagerService);
    const router = inject(Router);
    const page = pathOf(router.url);
    // Opening another page of a list must not scroll the screen back to the top.
    router.events.pipe(takeUntilDestroyed()).subscribe((event) => {
      if (event instanceof NavigationStart && pathOf(event.url) === page) pageScrollManager.preventScroll();
    });
  }
}

const pathOf = (url: string): string => url.split('?')[0]!;

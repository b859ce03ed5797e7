import { Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationStart, Router } from '@angular/router';
import { PageScrollManagerService } from '../../../session/navigation/page-scroll-manager.service';
import { BonusQueueComponent } from './bonus-queue.component';
import { FreespinQueueComponent } from './freespin-queue.component';
import { ProfileDetailsComponent } from './profile-details.component';
import { SettingsMyBonusesComponent } from './settings-my-bonuses.component';

/**
 * Shows the player's balance, free spins and bonuses. No menu links to this page: players use the bonus pages in
 * `../my-bonuses`.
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
  // While a list is loading, everything below it is hidden. Otherwise, the new rows would push a button away just as
  // the player taps it.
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

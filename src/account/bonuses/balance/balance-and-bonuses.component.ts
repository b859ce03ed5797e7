import { Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationStart, Router } from '@angular/router';
import { PageScrollManagerService } from '../../../session/navigation/page-scroll-manager.service';
import { BonusQueueComponent } from './bonus-queue.component';
import { FreespinQueueComponent } from './freespin-queue.component';
import { ProfileDetailsComponent } from './profile-details.component';
import { SettingsMyBonusesComponent } from './settings-my-bonuses.component';

/**
 * The player's money in its parts, his free spins, and his waiting and running bonuses. No menu leads here: the bonus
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
  // The lists below one that is still loading stay hidden: otherwise it would push their buttons away from a finger.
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
    // Whoever turns to another page of one list of bonuses isn't scrolled back to the top of the screen.
    router.events.pipe(takeUntilDestroyed()).subscribe((event) => {
      if (event instanceof NavigationStart && pathOf(event.url) === page) pageScrollManager.preventScroll();
    });
  }
}

const pathOf = (url: string): string => url.split('?')[0]!;

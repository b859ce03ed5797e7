import { Service, inject } from '@angular/core';
import { type NavigationExtras, Router } from '@angular/router';
import { HelperService } from '../../core/device/helper.service';
import type { Match, Participants } from '../../records/match.model';

/** Opens match pages. */
@Service()
export class SingleMatchViewService {
  private readonly router = inject(Router);
  private readonly helper = inject(HelperService);

  openMatch(match: Match, extras?: NavigationExtras): void {
    // A live match's address names only its sport.
    const groups = match.isLive ? match.sportsGroups.slice(0, 1) : match.sportsGroups;
    this.navigateToMatch(
      match.isLive,
      [...groups.map(({ id }) => id), match.id],
      groups.map(({ name }) => name),
      match.participants,
      extras,
    );
  }

  navigateToMatch(
    isLive: boolean,
    ids: number[],
    names: string[],
    participants: Participants | undefined,
    extras?: NavigationExtras,
  ): void {
    void this.router.navigate(
      [
        isLive ? '/en/live/single/' : '/en/pre-matches/',
        ...ids,
        ...names.map((name) => this.helper.stringToUrl(name)),
        this.wordOf(participants),
      ],
      extras,
    );
  }

  /** Last piece of a match's address. Outright events have no sides. */
  wordOf(participants: Participants | undefined): string {
    const sides = [participants?.home, participants?.away].filter((side) => !!side);
    return sides.map((side) => this.helper.stringToUrl(side!)).join('-vs-') || '-';
  }
}

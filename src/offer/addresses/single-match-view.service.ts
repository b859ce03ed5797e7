import { Service, inject } from '@angular/core';
import { type NavigationExtras, Router } from '@angular/router';
import { HelperService } from '../../core/text/helper.service';
import type { Match, Participants } from '../../records/match.model';
import { linkTo } from './link-to';

/** Opens match pages. */
@Service()
export class SingleMatchViewService {
  private readonly router = inject(Router);
  private readonly helper = inject(HelperService);

  openMatch(match: Match, extras?: NavigationExtras): void {
    void this.router.navigate([sectionOf(match), ...this.partsOf(match)], extras);
  }

  /** A match page's address for links, relative to the app's own address. */
  addressOf(match: Match): string {
    return linkTo(sectionOf(match), this.partsOf(match));
  }

  private partsOf({ id, isLive, sportsGroups = [], participants }: Match): (string | number)[] {
    // The address of a live match contains its sport, but not its region and league.
    const groups = isLive ? sportsGroups.slice(0, 1) : sportsGroups;
    const words = groups.map(({ name }) => this.helper.stringToUrl(name));
    return [...groups.map((group) => group.id), id, ...words, this.wordOf(participants)];
  }

  /** Last part of a match's address: both sides as words, or "-" for outright events, which have no sides. */
  wordOf(participants: Participants | undefined): string {
    const sides = [participants?.home, participants?.away].filter((side) => !!side);
    return sides.map((side) => this.helper.stringToUrl(side!)).join('-vs-') || '-';
  }
}

const sectionOf = ({ isLive }: Match): string => (isLive ? '/en/live/single/' : '/en/pre-matches/');

import type { Match } from '../../../records/match.model';
import type { GroupRef, SportsGroup } from '../../../records/sports-group.model';

/** A sport with its matches in play. */
export interface MatchPackage {
  sportsGroup: SportsGroup;
  group: GroupRef & { matches: Match[] };
}

/** Keeps a list of live packages current by the store's change notices. */
export class MatchPackageManager {
  readonly packages: MatchPackage[];

  constructor(
    matches: readonly Match[] = [],
    readonly sportsGroups: SportsGroup[] = [],
  ) {
    this.packages = this.groupBySportGroup(matches).flatMap((group) => {
      const sportsGroup = sportsGroups.find(({ id }) => id === group.id);
      return sportsGroup ? [{ sportsGroup, group }] : [];
    });
  }

  /** Tells whether a sport has come in. */
  manageMatchInPackage(match: Match): boolean {
    const { group } = match;
    if (!group || !(group.id >= 0)) return false;
    const held = this.packages.find(({ sportsGroup }) => sportsGroup.id === group.id);
    if (held) {
      if (match.isLive || !match.isPre) this.updateMatchInPackage(held, match);
      return false;
    }
    if (!match.isLive || !match.isVisible) return false;
    const sportsGroup = { ...group, count: { live: 1, prematch: 0 } } as SportsGroup;
    this.sportsGroups.push(sportsGroup);
    this.packages.push({ sportsGroup, group: { ...group, matches: [{ ...match }] } });
    return true;
  }

  /** A list that was read anew lacks the matches whose end no notice has told, as during a lost connection. */
  keepOnly(matches: readonly Match[]): void {
    const ids = new Set(matches.map(({ id }) => id));
    for (const held of this.packages) this.keep(held, ({ id }) => ids.has(id));
  }

  /** A hidden match is neither held nor counted, so one that comes back counts like a new one. */
  private updateMatchInPackage(held: MatchPackage, match: Match): void {
    const known = held.group.matches.find(({ id }) => id === match.id);
    if (known && match.isVisible) Object.assign(known, { stats: match.stats, isSuspended: match.isSuspended });
    else if (known) this.keep(held, (other) => other !== known);
    else if (match.isVisible) {
      held.group.matches.push({ ...match });
      held.sportsGroup.count.live++;
    }
  }

  private keep({ sportsGroup, group }: MatchPackage, stays: (match: Match) => boolean): void {
    const left = group.matches.filter(stays);
    sportsGroup.count.live -= group.matches.length - left.length;
    group.matches = left;
  }

  /** Ascending by the sport's id. The store changes its own records before it tells of it, so these are copies. */
  private groupBySportGroup(matches: readonly Match[]): MatchPackage['group'][] {
    const groups = new Map<number, MatchPackage['group']>();
    for (const match of matches) {
      if (!match.group || !match.isVisible) continue;
      const group = groups.get(match.group.id) ?? { ...match.group, matches: [] };
      group.matches.push({ ...match });
      groups.set(group.id, group);
    }
    return [...groups.values()].sort((a, b) => a.id - b.id);
  }
}

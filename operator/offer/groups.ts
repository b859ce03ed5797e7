/*
 * Builds the tree of sports, regions and leagues from the sport plans, and beside it a flat list
 * of leagues with the names that play in them. The constructor adds the ordinary leagues and
 * extend() the late ones, both through the same steps. The tree and the id lookup hold the same
 * group objects, so the match counts written through the lookup show up in the tree.
 */
import type { GroupRef, SportsGroup } from '../../src/records/sports-group.model.ts';
import { columnsOf, LATE_COLUMN } from './market-plans.ts';
import type { Match } from './match.ts';
import { clubNames, consoleNames, countries, overseas, pairNames, playerNames, squadNames } from './names.ts';
import { type LeaguePlan, type SportPlan, sports } from './sports.ts';

export const ROOT = 1;

export interface League {
  sport: SportPlan;
  plan: LeaguePlan;
  groups: Match['sportsGroups'];
  names: string[];
  /**
   * The odds columns in lists of this sport. The tree of sports contains the same array, so a column that is added here
   * also appears there.
   */
  columns: NonNullable<SportsGroup['primaryMarketTypes']>;
}

/**
 * Turns a name into a label, such as "Łódź Cup" into "lodz-cup". NFD splits "ó" and "ź" into a
 * letter and a mark that can be removed, but "ł" has no such form and must be replaced by hand.
 */
const slug = (name: string): string =>
  name
    .toLowerCase()
    .replaceAll('ł', 'l')
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '');

const refOf = ({ id, name, label }: SportsGroup): GroupRef => ({ id, name, label });

/** The tree of sports, regions and leagues, and who plays in each league. */
export class Groups {
  readonly tree: SportsGroup[] = [];
  readonly leagues: League[] = [];
  readonly #byId = new Map<number, SportsGroup>();
  readonly #random: () => number;
  /**
   * Sports, regions and leagues share one lookup by id, so their numbers must not overlap. Regions
   * have the range from 100 to 999 before they would run into the leagues.
   */
  #regionId = 100;
  #leagueId = 1_000;

  constructor(random: () => number) {
    this.#random = random;
    for (const sport of sports) {
      const { id, name, label } = sport;
      this.#add(this.tree, { id, name, label, parentId: ROOT, primaryMarketTypes: columnsOf(sport) });
      for (const plan of sport.leagues) if (!plan.isLate) this.#addLeague(sport, plan);
    }
  }

  /** Adds leagues and an odds column while apps are running, as a real operator may do. Returns the new leagues. */
  extend(): League[] {
    const before = this.leagues.length;
    for (const sport of sports) for (const plan of sport.leagues) if (plan.isLate) this.#addLeague(sport, plan);
    const added = this.leagues.slice(before);
    for (const { columns } of added) columns.push(LATE_COLUMN);
    return added;
  }

  #addLeague(sport: SportPlan, plan: LeaguePlan): void {
    // The sport's node must already be in the lookup, which is why the constructor adds a sport
    // before its leagues.
    const node = this.#byId.get(sport.id)!;
    const region =
      node.children!.find((one) => one.label === plan.region) ??
      this.#add(node.children!, {
        id: this.#regionId++,
        name: plan.regionName ?? countries.find((one) => one.label === plan.region)!.name,
        label: plan.region,
        parentId: sport.id,
      });
    // Counted before the new league is added, so the first league of a region gets 0 and the
    // second 1. The order of the plans therefore decides which division's clubs a league receives.
    const division = region.children!.length;
    const group = this.#add(region.children!, {
      id: this.#leagueId++,
      name: plan.name,
      label: slug(plan.name),
      parentId: region.id,
    });
    this.leagues.push({
      sport,
      plan,
      groups: [refOf(node), refOf(region), refOf(group)],
      names: this.#namesFor(sport, plan, division),
      columns: node.primaryMarketTypes!,
    });
  }

  find(id: number): SportsGroup | undefined {
    return this.#byId.get(id);
  }

  count(matches: Iterable<Match>): void {
    // Starts again from zero, so that repeated calls don't add up. A visible match then counts
    // once in each of its groups.
    for (const group of this.#byId.values()) group.count = { live: 0, prematch: 0 };
    for (const match of matches) {
      if (!match.isVisible) continue;
      for (const { id } of match.sportsGroups) this.#byId.get(id)!.count[match.isLive ? 'live' : 'prematch']++;
    }
  }

  #add(level: SportsGroup[], given: Omit<SportsGroup, 'count' | 'children'>): SportsGroup {
    const group: SportsGroup = { ...given, count: { live: 0, prematch: 0 }, children: [] };
    level.push(group);
    this.#byId.set(group.id, group);
    return group;
  }

  #namesFor(sport: SportPlan, { region }: LeaguePlan, division: number): string[] {
    switch (sport.pool) {
      case 'football':
      case 'clubs':
        // In a region that isn't a country, the leagues are cups for the best clubs of all European countries.
        return countries.some(({ label }) => label === region)
          ? clubNames(region, sport.pool, division)
          : countries
              .filter(({ label }) => !overseas.has(label))
              .flatMap(({ label }) => clubNames(label, sport.pool as 'football' | 'clubs', 0).slice(0, 2));
      case 'players':
        return playerNames(this.#random, 28);
      case 'pairs':
        return pairNames(this.#random, 16);
      case 'squads':
        return squadNames();
      case 'console':
        return consoleNames(this.#random);
    }
  }
}

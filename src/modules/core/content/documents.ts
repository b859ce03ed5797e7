/** An entry that the operator adds to the side menu. */
export interface MenuEntry {
  icon: string;
  name: string;
  /** A path inside the app. */
  url: string;
}

/** Titles and descriptions by the page's path. */
export type MetaDocument = Partial<Record<string, { title: string; description: string }>>;

export interface Slide {
  href: string;
  background: string;
  cssClass: string;
  header: string;
  text: string;
}

/** Slides by any key; an entry that is no record is the autoplay interval in ms. */
export type SliderDocument = Record<string, Slide | number | string>;

export interface PromotedLeague {
  leagueId?: number;
  eventId?: number;
}

export interface PromoPrematch {
  matchId: number | string;
}

export interface QuickCombination {
  matchId: number | string;
  marketId: number;
  selectedSelectionId: number;
}

import type { MetaText } from '../../offer/addresses/seo-meta.service';

const OFFER = 'Kursy przed meczem i na żywo, wyniki i statystyki. Tylko dla osób pełnoletnich.';

/** Titles and descriptions of the offer's pages, for browser tabs, bookmarks and search results. */
export const SPORT_TITLES: readonly MetaText[] = [
  { label: 'title-for-sport-level', name: '%sport%: zakłady | Quorva' },
  { label: 'title-for-region-level', name: '%region%, %sport%: zakłady | Quorva' },
  { label: 'title-for-league-level', name: '%league%, %region%, %sport%: zakłady | Quorva' },
  { label: 'title-for-event', name: '%event%: kursy | Quorva' },
  { label: 'description-for-sportgroup', name: OFFER },
  { label: 'description-for-event', name: `%event%, %sport%. ${OFFER}` },
];

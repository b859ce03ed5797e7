interface MenuPage {
  text: string;
  /**
   * The icon that the menu shows next to the text. For example, "virtual" stands for the file `img/icons/virtual.svg`.
   */
  icon: string;
  link: string;
}

/**
 * The first two entries of the strip below the header: upcoming and live matches. They are shown before the rest of the
 * strip has loaded.
 */
export const SECTION_TABS = {
  prematch: { text: 'sporty', icon: 'list', link: '/pl/zaklady-bukmacherskie' },
  live: { text: 'na żywo', icon: 'waves', link: '/pl/zaklady-na-zywo/widok-pojedynczy' },
} as const;

const VIRTUAL_SPORTS: MenuPage = { text: 'Sporty wirtualne', icon: 'virtual', link: '/pl/sporty-wirtualne' };
const PAYMENTS: MenuPage = { text: 'Płatności', icon: 'visa', link: '/pl/platnosci' };
const PROMOTIONS: MenuPage = { text: 'promocje', icon: 'megaphone', link: '/pl/promocje' };
const RULES: MenuPage = { text: 'regulamin', icon: 'rules', link: '/pl/regulamin' };
export const MY_BETS: MenuPage = { text: 'Moje zakłady', icon: 'my-bets', link: '/pl/zaklady/moje-zaklady' };

/**
 * The menu strip below the header contains these links on most pages. In the sections for upcoming and live matches,
 * the strip lists sports instead.
 */
export const STRIP_PAGES: readonly MenuPage[] = [VIRTUAL_SPORTS, MY_BETS, PAYMENTS, PROMOTIONS, RULES];
export const UPDATE: MenuPage = { text: 'aktualizacja', icon: 'application', link: '/pl/wersja-aplikacji' };

/** Entries of the side menu that open a page. Those that open a dialog or leave the app are in the menu's template. */
export const SIDE_MENU = {
  sections: [
    { text: 'Zakłady bukmacherskie', icon: 'sports/football', link: SECTION_TABS.prematch.link },
    { text: 'Zakłady na żywo', icon: 'waves', link: SECTION_TABS.live.link },
    VIRTUAL_SPORTS,
    { text: 'wypłata', icon: 'cashout', link: '/pl/wyplata' },
    PAYMENTS,
    MY_BETS,
  ],
  /** The menu lists the operator's own pages below this entry. */
  promotions: PROMOTIONS,
  help: { text: 'pomoc', icon: 'help', link: '/pl/pomoc' },
  pages: [
    { text: 'Jak grać?', icon: 'instructions', link: '/pl/jak-grac' },
    { text: 'wyniki', icon: 'about', link: '/pl/wyniki' },
    RULES,
    { text: 'O nas', icon: 'about', link: '/pl/o-nas' },
    { text: 'faq', icon: 'question', link: '/pl/faq' },
  ],
  version: { text: 'Wersja aplikacji', icon: 'application', link: UPDATE.link },
  responsibleGaming: { text: 'odpowiedzialna gra', icon: 'gaming', link: '/pl/odpowiedzialna-gra' },
} satisfies Record<string, MenuPage | readonly MenuPage[]>;

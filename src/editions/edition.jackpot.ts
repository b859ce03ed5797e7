import type { Edition } from './edition-record';
import { edition as web } from './edition.web';

/** The web edition, built around a pool game that no server offers yet: a demo, which no package contains. */
export const edition: Edition = {
  ...web,
  // The other editions' sections stay: the header and the menu lead to them.
  homeRoutes: () =>
    Promise.all([import('../frame/jackpot-home/jackpot-home.routes'), import('../frame/home/home.routes')]).then(
      ([jackpot, sports]) => [...jackpot.jackpotHomeRoutes, ...sports.homeRoutes],
    ),
};

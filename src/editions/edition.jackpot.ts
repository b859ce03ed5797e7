import type { Edition } from './edition-record';
import { edition as web } from './edition.web';

/** A demo: the web edition with a jackpot game that has no server yet. No package contains this edition. */
export const edition: Edition = {
  ...web,
  // The jackpot game replaces only the start page. The web edition's other sections stay, because the header and the
  // menu link to them.
  homeRoutes: () =>
    Promise.all([import('../frame/jackpot-home/jackpot-home.routes'), import('../frame/home/home.routes')]).then(
      ([jackpot, sports]) => [...jackpot.jackpotHomeRoutes, ...sports.homeRoutes],
    ),
};

import { CashoutType } from '../../src/records/account.enums.ts';
import type { SystemSettings } from '../../src/records/system-settings.model.ts';
import { AccountKind } from '../accounts/account.ts';
import { rules } from '../betting/rules.ts';
import type { Service } from '../server-context.ts';

/** The operator's settings for all clients. Addresses contain the host name from the client's request. */
export const settings: Service = {
  base: '/sportsbook',
  register(app, { sessions }) {
    app.get('/_api/v1/system/settings/', (request) => {
      const isCashier = sessions.account(request)?.kind === AccountKind.Cashier;
      const site = `${request.protocol}://${request.host}/site`;
      const tracker = { baseUrl: `${site}/tracker.js`, configId: 1, mobileConfigId: 2, terminalConfigId: 3 };
      return {
        oddsFormat: 'decimal',
        betslip: {
          defaultCurrency: rules.currency,
          minimumStakes: { [rules.currency]: rules.minimumStake },
          ebetslip: true,
        },
        tax: rules.tax,
        terminal: {
          cashAcceptor: true,
          autoAuthentication: true,
          unprintedIntervalSeconds: 30,
          // With more than cash in this list, the app would let a cashier pay out tickets that she hasn't scanned.
          cashoutTypes: isCashier
            ? [CashoutType.MERCHANT]
            : [CashoutType.CURRENT_SESSION, CashoutType.MERCHANT, CashoutType.CASHVIO],
        },
        integrations: {
          leap: { racingId: 1, tennisId: 2, footballId: 3, instantRacingId: 4, dogRaceId: 5, instantFootballId: 6 },
          liveVisualisation: tracker,
          preVisualisation: tracker,
          lottery: { visualizationUrl: `${site}/lottery?round=current` },
        },
      } satisfies SystemSettings;
    });
  },
};

import type { FastifyInstance } from 'fastify';
import { CashoutType } from '../../src/records/account.enums.ts';
import type { SystemSettings } from '../../src/records/system-settings.model.ts';
import { rules } from '../betting/rules.ts';

/** The operator's settings for all clients. Addresses contain the host name from the client's request. */
export function registerSettings(app: FastifyInstance): void {
  app.get('/settings/', (request) => {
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
        cashoutTypes: [CashoutType.CURRENT_SESSION, CashoutType.MERCHANT, CashoutType.CASHVIO],
      },
      integrations: {
        leap: { racingId: 1, tennisId: 2, footballId: 3, instantRacingId: 4, dogRaceId: 5, instantFootballId: 6 },
        liveVisualisation: tracker,
        preVisualisation: tracker,
        lottery: { visualizationUrl: `${site}/lottery?round=current` },
      },
    } satisfies SystemSettings;
  });
}

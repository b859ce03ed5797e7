import { installation } from './installation';

/** The company behind the app: by law, players must be told who keeps their data. The values are the demo's. */
export const operatorCompany = {
  name: 'Quorva Polska Sp. z o.o.',
  seat: 'Łódź',
  /** The city of the company's seat, in the form that follows the Polish "w" (in). */
  seatLocative: 'Łodzi',
  address: 'ul. Przykładowa 7, 90-001 Łódź',
  registerNumber: '0000000007',
  registerCourt: 'Sąd Rejonowy dla Łodzi-Śródmieścia w Łodzi, XX Wydział Gospodarczy Krajowego Rejestru Sądowego',
  helpEmail: installation.helpEmail ?? 'pomoc@quorva.example',
  dataProtectionEmail: 'iod@quorva.example',
} as const;

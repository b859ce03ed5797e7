import { installation } from './installation';

/**
 * The company that runs the app. By law, players must be told who stores their data. These values are only for the
 * demo.
 */
export const operatorCompany = {
  name: 'Quorva Polska Sp. z o.o.',
  seat: 'Łódź',
  /** The same city in the form that follows the Polish word "w" (in). */
  seatLocative: 'Łodzi',
  address: 'ul. Przykładowa 7, 90-001 Łódź',
  registerNumber: '0000000007',
  registerCourt: 'Sąd Rejonowy dla Łodzi-Śródmieścia w Łodzi, XX Wydział Gospodarczy Krajowego Rejestru Sądowego',
  helpEmail: installation.helpEmail ?? 'pomoc@quorva.example',
  dataProtectionEmail: 'iod@quorva.example',
} as const;

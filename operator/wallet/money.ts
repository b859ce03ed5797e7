/** Money is kept in whole grosz, so that sums never drift; the wire carries currency units. */
export type Grosz = number;

/** Half a grosz counts upward. The small addend is for halves that floating-point numbers hold as slightly less. */
export const toGrosz = (amount: number): Grosz => Math.round(100 * (amount + 0.00001));

export const fromGrosz = (amount: Grosz): number => amount / 100;

/** "12,50 PLN", as texts for players show amounts. */
export const moneyText = (amount: Grosz): string => `${(amount / 100).toFixed(2).replace('.', ',')} PLN`;

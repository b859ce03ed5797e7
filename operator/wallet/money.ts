/** The server calculates in whole grosz, to avoid rounding errors. Requests and responses contain PLN. */
export type Grosz = number;

/**
 * Rounds half a grosz up. The small addend is needed because floating-point numbers store some halves as slightly less.
 */
export const toGrosz = (amount: number): Grosz => Math.round(100 * (amount + 0.00001));

export const fromGrosz = (amount: Grosz): number => amount / 100;

/** Formats an amount for the player's messages, such as "12,50 PLN". */
export const moneyText = (amount: Grosz): string => `${(amount / 100).toFixed(2).replace('.', ',')} PLN`;

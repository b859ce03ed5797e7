/**
 * Gives the four selection states as constants and a matching type.
 */
export const SelectionStatus = { Open: 'open', Won: 'won', Lost: 'lost', Return: 'return' } as const;
export type SelectionStatus = (typeof SelectionStatus)[keyof typeof SelectionStatus];

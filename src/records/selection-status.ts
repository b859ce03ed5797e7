/** How a selection, a bet or a coupon stands. */
export const SelectionStatus = { Open: 'open', Won: 'won', Lost: 'lost', Return: 'return' } as const;
export type SelectionStatus = (typeof SelectionStatus)[keyof typeof SelectionStatus];

/** Form of the text under which an e-coupon is stored. */
export const eBetslipFormat = { JSON: 0, STRING: 1 } as const;
export type eBetslipFormat = (typeof eBetslipFormat)[keyof typeof eBetslipFormat];

/** How the betslip shows the stake tax of a country. */
export const taxTypePresentation = { normal: 0, hiddenTaxField: 1 } as const;
export type taxTypePresentation = (typeof taxTypePresentation)[keyof typeof taxTypePresentation];

/** Kind of code printed on receipts. */
export const BarcodeType = { Qr: 'QR', Barcode: 'BARCODE' } as const;
export type BarcodeType = (typeof BarcodeType)[keyof typeof BarcodeType];

/** Time shown on a receipt: the coupon's creation or the printing. */
export const DatePrintingOptions = { SERVER: 0, PRINTER: 1 } as const;
export type DatePrintingOptions = (typeof DatePrintingOptions)[keyof typeof DatePrintingOptions];

/** The second receipt of a bet that a cashier sells. */
export const BetCopyTypes = { NONE: 0, FULL_COPY: 1, UNPAYABLE_COPY: 2 } as const;
export type BetCopyTypes = (typeof BetCopyTypes)[keyof typeof BetCopyTypes];

export const PhysicalButtonAction = {
  REDIRECTION_HOME: 0,
  REDIRECTION_PREMATCH: 1,
  REDIRECTION_LIVE: 2,
  REDIRECTION_VIRUTAL: 3,
  WITHDRAWAL: 4,
  LOGIN_LOGOUT: 5,
  CASHVIO_LOGIN_LOGOUT: 6,
  CASHVIO_DEPOSIT: 7,
} as const;
export type PhysicalButtonAction = (typeof PhysicalButtonAction)[keyof typeof PhysicalButtonAction];

export const BarcodeType = { Qr: 'QR', Barcode: 'BARCODE' } as const;
export type BarcodeType = (typeof BarcodeType)[keyof typeof BarcodeType];

/** The time on a receipt: when the server created the coupon, or when the printer prints it. */
export const DatePrintingOptions = { SERVER: 0, PRINTER: 1 } as const;
export type DatePrintingOptions = (typeof DatePrintingOptions)[keyof typeof DatePrintingOptions];

/**
 * Whether a cashier's station prints a second receipt for each bet, and whether that copy entitles its holder to the
 * winnings.
 */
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

export interface TextStyle {
  size: number;
  weight: 300 | 400 | 600 | 800;
  isItalic: boolean;
  /** Pixels around the text, so that slanted letters aren't clipped. */
  padding: number;
  letterSpacing: number;
}

const upright = (size: number, weight: TextStyle['weight'], more: Partial<TextStyle> = {}): TextStyle => ({
  size,
  weight,
  isItalic: false,
  padding: 0,
  letterSpacing: 0,
  ...more,
});
const italic = (size: number, weight: TextStyle['weight'], more: Partial<TextStyle> = {}): TextStyle =>
  upright(size, weight, { isItalic: true, padding: 2, ...more });

export const textStyles = {
  brandLabel: italic(20, 400, { letterSpacing: -1.5 }),
  participants: italic(21, 600),
  betSportInfo: italic(20, 300),
  betMarketInfo: italic(18, 300),
  regular_16: upright(16, 300),
  bold_italic_16: italic(16, 600),
  semibold_16: upright(16, 400),
  bold_italic_17: italic(17, 600),
  qrCouponNumber: upright(19, 400, { padding: 2, letterSpacing: 1.2 }),
  semibold_italic_17: italic(17, 400),
  semibold_italic_18: italic(18, 400),
  address: italic(18, 400),
  ticket_information_header: upright(26, 800, { padding: 2 }),
  ticket_information: upright(22, 600, { padding: 2 }),
  semibold_18: upright(18, 400),
  uuid: upright(18, 400, { letterSpacing: 1.2 }),
  bold_18: upright(18, 600),
  regular_20: upright(20, 300),
  regular_italic_20: italic(20, 300),
  semibold_italic_20: italic(20, 400),
  bold_italic_20: italic(20, 600),
  regular_22: upright(22, 300),
  semibold_22: upright(22, 400),
  semibold20: upright(20, 400),
  bold_22: upright(22, 600),
  semibold_italic_22: italic(22, 400),
  semibold_italic_24: italic(24, 400),
  semibold_26: upright(26, 400),
  bold_26: upright(26, 600),
} as const;

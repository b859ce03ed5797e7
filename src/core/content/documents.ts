/** An entry that the operator adds to the side menu. */
export interface MenuEntry {
  icon: string;
  name: string;
  /** Path of the page that this menu entry opens. */
  url: string;
}

/** Title and description of each page for the browser and search engines. The keys are the pages' paths. */
export type MetaDocument = Partial<Record<string, { title: string; description: string }>>;

export interface Slide {
  href: string;
  background: string;
  cssClass: string;
  header: string;
  text: string;
}

/**
 * Slides of the operator's carousel, under arbitrary keys. A value that is a number or string is the autoplay interval
 * in ms.
 */
export type SliderDocument = Record<string, Slide | number | string>;

export interface PromotedLeague {
  leagueId?: number;
  eventId?: number;
}

export interface PromoPrematch {
  matchId: number | string;
}

export interface QuickCombination {
  matchId: number | string;
  marketId: number;
  selectedSelectionId: number;
}

/** The operator's description of the payment method called `name`. */
export interface PaymentDescription {
  name: string;
  description: string;
}

export interface PaymentBonus {
  code: number | string;
  title: string;
  bonusId: number;
}

export interface CmsPromotion {
  /** Two ids have a special meaning: 1 is the welcome offer, and 2 opens the advent calendar. */
  id: number;
  title: string;
  description: string;
  mobileDescription: string;
  backgroundUrl?: string;
  redirectionUrl?: string;
  register_button?: string;
  section_one_heading?: string;
  section_one_content?: string;
  section_two_heading?: string;
  section_two_disclaimer?: string;
  section_two_content?: string;
  terms_button?: string;
  terms_content?: string;
}

/** A text by the operator, as HTML. */
export interface CmsContent {
  content: string;
}

export interface CmsPointsItem extends CmsContent {
  terms?: string;
}

export interface CmsFaqEntry {
  question: string;
  answer: string;
}

export interface CmsFaqCategory {
  category: string;
  content: CmsFaqEntry[];
}

export interface CmsPageItem extends CmsContent {
  title: string;
}

export interface CmsAmendment {
  title: string;
  oldContent: string;
  newContent: string;
}

export interface CmsCashoutItem {
  cashout_header: string;
  cashout_top_content: string;
  cashout_subtitle: string;
  cashout_col_left_header: string;
  cashout_col_left_content: string;
  cashout_col_right_header: string;
  cashout_col_right_content: string;
  cashout_left_content: string;
  cashout_right_content: string;
  cashout_bottom_content: string;
  cashout_button: string;
}

export interface CmsAdventCalendarBox {
  index: string;
  /**
   * "true" lets the player open this box of the advent calendar. "false" locks the box and hides its picture. Any other
   * value locks the box but shows its picture.
   */
  active: string;
  thumbnailUrl?: string;
  title: string;
  content: string;
  buttonText: string;
  buttonLink: string;
  additionalButtonText?: string;
  additionalButtonLink?: string;
}

export interface CmsAdventCalendarContent {
  calendar_title: string;
  calendar_header: string;
  calendar_button: string;
  calendar_terms: string;
}

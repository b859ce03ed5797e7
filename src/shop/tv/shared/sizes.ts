/** Height of a match row on a shop's screens, in pixels: the pager moves whole rows. */
export const MATCH_ITEM_CSS_HEIGHT = 85;
/** Height of the header over a sport's matches, in pixels. */
export const HEADER_CSS_HEIGHT = 105;

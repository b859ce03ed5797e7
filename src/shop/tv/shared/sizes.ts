/** Height of a match in a list on a shop's screens, in pixels. */
export const MATCH_ITEM_CSS_HEIGHT = 85;
/** Height of the header above a sport's matches, in pixels. */
export const HEADER_CSS_HEIGHT = 105;

/** Which screen a list serves: it tells how the list moves. */
export const TvType = { Main: 0, ConferenceView: 1 } as const;
export type TvType = (typeof TvType)[keyof typeof TvType];

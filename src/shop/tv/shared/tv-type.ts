/** Whether a list of matches is static (`Main`) or scrolls automatically (`ConferenceView`). */
export const TvType = { Main: 0, ConferenceView: 1 } as const;
export type TvType = (typeof TvType)[keyof typeof TvType];

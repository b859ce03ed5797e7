interface TimeBlockOption {
  /** How long the player excludes himself from betting; "permanent" means for good. */
  key: string;
  name: string;
}

export const TimeBlocksType = { shortBreak: 'short-break', selfExclusion: 'self-exclusion' } as const;
export type TimeBlocksType = (typeof TimeBlocksType)[keyof typeof TimeBlocksType];

/** The periods for which a player can exclude himself from betting. */
export interface TimeBlockOptions {
  results: TimeBlockOption[];
  is_uk: boolean;
  block_periods: Partial<Record<TimeBlocksType, TimeBlockOption[]>>;
}

interface TimeBlockOption {
  /** For how long the player shuts himself out; "permanent" means for good. */
  key: string;
  name: string;
}

export const TimeBlocksType = { shortBreak: 'short-break', selfExclusion: 'self-exclusion' } as const;
export type TimeBlocksType = (typeof TimeBlocksType)[keyof typeof TimeBlocksType];

/** For how long a player can shut himself out. */
export interface TimeBlockOptions {
  results: TimeBlockOption[];
  is_uk: boolean;
  block_periods: Partial<Record<TimeBlocksType, TimeBlockOption[]>>;
}

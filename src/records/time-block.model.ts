interface TimeBlockOption {
  /** Length of the exclusion. "permanent" means forever. */
  key: string;
  name: string;
}

export const TimeBlocksType = { shortBreak: 'short-break', selfExclusion: 'self-exclusion' } as const;
export type TimeBlocksType = (typeof TimeBlocksType)[keyof typeof TimeBlocksType];

/** How long a player can exclude himself from betting. */
export interface TimeBlockOptions {
  results: TimeBlockOption[];
  is_uk: boolean;
  block_periods: Partial<Record<TimeBlocksType, TimeBlockOption[]>>;
}

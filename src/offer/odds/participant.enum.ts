/**
 * Numbers the two sides by their position in a score like "2:1".
 */
export const EParticipant = { Home: 0, Away: 1 } as const;
export type EParticipant = (typeof EParticipant)[keyof typeof EParticipant];

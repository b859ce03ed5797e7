/** Development builds put `production.development.ts` in this file's place. */
export const production = true as boolean;

/**
 * Tells whether the user prefers reduced motion; false where matchMedia is missing.
 */
export const wantsLittleMotion = (): boolean => !!globalThis.matchMedia?.('(prefers-reduced-motion: reduce)').matches;

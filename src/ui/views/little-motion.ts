/** Whether the user has asked for reduced motion in the device's settings. */
export const wantsLittleMotion = (): boolean => !!globalThis.matchMedia?.('(prefers-reduced-motion: reduce)').matches;

/** What the person asks of all pages, in the device's settings. */
export const wantsLittleMotion = (): boolean => !!globalThis.matchMedia?.('(prefers-reduced-motion: reduce)').matches;

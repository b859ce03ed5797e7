/** Whether the person asks all pages for little movement, in the device's settings. */
export const wantsLittleMotion = (): boolean => !!globalThis.matchMedia?.('(prefers-reduced-motion: reduce)').matches;

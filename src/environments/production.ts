/** Set by Angular's build. False in production builds. */
declare const ngDevMode: unknown;

export const production = typeof ngDevMode !== 'undefined' && !ngDevMode;

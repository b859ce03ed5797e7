/** Set by the build, so that every edition has a development build without a configuration of its own. */
declare const ngDevMode: unknown;

export const production = typeof ngDevMode !== 'undefined' && !ngDevMode;

/**
 * Whether the page imitates a terminal's printer, banknote acceptor and top display, for development and browser tests.
 * In packages, `imitated-devices.none.ts` replaces this file.
 */
export const hasImitatedDevices = true;

// The build fails if a package contains this attribute, because a package must contain `imitated-devices.none.ts`
// instead of this file.
document.documentElement.dataset['imitatedDevices'] = '';

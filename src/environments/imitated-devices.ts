/**
 * Whether the page imitates a terminal's printer, banknote acceptor and top display, for development and browser tests.
 * In packages, `imitated-devices.none.ts` replaces this file.
 */
export const hasImitatedDevices = true;

// The build searches its packages for this attribute, to make sure that they contain no imitated devices.
document.documentElement.dataset['imitatedDevices'] = '';

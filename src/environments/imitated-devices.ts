/**
 * Development and browser tests have a terminal without its host program: a printer, a bank-note acceptor and a top
 * display stand in the page. Packages put `imitated-devices.none.ts` in this file's place.
 */
export const hasImitatedDevices = true;

// Once compiled, `hasImitatedDevices` leaves no trace: by this word the build finds imitated devices in a package.
document.documentElement.dataset['imitatedDevices'] = '';

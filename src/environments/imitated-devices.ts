/**
 * In development and browser tests, terminals have no host program: the page imitates a printer, a banknote acceptor
 * and a top display. Packages put `imitated-devices.none.ts` in this file's place.
 */
export const hasImitatedDevices = true;

// `hasImitatedDevices` leaves no trace in compiled code. The build searches packages for this attribute instead, to
// find imitated devices in them.
document.documentElement.dataset['imitatedDevices'] = '';

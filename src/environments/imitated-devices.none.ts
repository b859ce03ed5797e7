export const hasImitatedDevices = false;

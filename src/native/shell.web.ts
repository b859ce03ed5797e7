/** Web, TV and terminal editions run in a browser or in the terminal's host: there is no device to wait for. */
export const prepareShell = (): void => void document.dispatchEvent(new Event('deviceready'));

/** Web, TV and terminal editions run in a plain browser or the terminal's own shell: there is no device to wait for. */
export const prepareShell = (): void => void document.dispatchEvent(new Event('deviceready'));

/** These editions run in a plain browser or in the terminal's own shell, which has no device to wait for. */
export const prepareShell = (): void => void document.dispatchEvent(new Event('deviceready'));

/**
 * The app starts when it receives "deviceready". Web, TV and terminal editions have no phone shell that fires this
 * event, so it is fired here.
 */
export const prepareShell = (): void => void document.dispatchEvent(new Event('deviceready'));

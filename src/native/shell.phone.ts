/** On the phone the real shell is there already. */
export const prepareShell = (): void => undefined;

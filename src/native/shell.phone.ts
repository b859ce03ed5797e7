/** There is nothing to prepare on a phone, because the real shell already exists. */
export const prepareShell = (): void => undefined;

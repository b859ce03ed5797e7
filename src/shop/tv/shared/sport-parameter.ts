/** Id of the sport that an address names, or undefined for all sports. */
export const sportOf = (text: string | null): number | undefined => Number(text) || undefined;

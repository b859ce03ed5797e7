/** Parses the sport's id from a query parameter. Undefined means all sports. */
export const sportOf = (text: string | null): number | undefined => Number(text) || undefined;

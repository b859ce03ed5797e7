/** The sport that an address names; none when it means all of them. */
export const sportOf = (text: string | null): number | undefined => Number(text) || undefined;

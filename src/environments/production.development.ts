export const production = false as boolean;

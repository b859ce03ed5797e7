/** Stands in for the imitation in the phone package, where the real bridge answers. */
export {};

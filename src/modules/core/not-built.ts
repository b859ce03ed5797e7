/** Marks an operation whose signature others already build on. */
export function notBuilt(...args: unknown[]): never {
  throw new Error(`not built yet (${args.length})`);
}

/**
 * Returns an address for a link, relative to the app's base address. The app isn't always served from the root of its
 * server.
 */
export const linkTo = (section: string, parts: readonly (string | number)[]): string =>
  section.slice(1) + parts.map(encodeURIComponent).join('/');

/** Address for a link, relative to the app's base address, which isn't always the root of its server. */
export const linkTo = (section: string, parts: readonly (string | number)[]): string =>
  section.slice(1) + parts.map(encodeURIComponent).join('/');

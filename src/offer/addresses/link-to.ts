/** Address for a link, relative to the app's own address, which isn't everywhere the host's root. */
export const linkTo = (section: string, parts: readonly (string | number)[]): string =>
  section.slice(1) + parts.map(encodeURIComponent).join('/');

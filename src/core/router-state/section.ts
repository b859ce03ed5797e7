import type { Route, Routes } from '@angular/router';

/**
 * The routes of a section below "/pl". `alias` is an English path that redirects to `path`. `label` is the section's
 * name in the breadcrumb.
 */
export const section = (
  path: string,
  alias: string | null,
  label: string,
  page: Pick<Route, 'loadChildren' | 'loadComponent'>,
): Routes => [{ path, label, ...page }, ...(alias ? [{ path: alias, redirectTo: path }] : [])];

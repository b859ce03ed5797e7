import type { Route, Routes } from '@angular/router';

/** A section below "/pl": its Polish path, an English word that leads to it, and its name in the breadcrumb. */
export const section = (
  path: string,
  alias: string | null,
  label: string,
  page: Pick<Route, 'loadChildren' | 'loadComponent'>,
): Routes => [{ path, label, ...page }, ...(alias ? [{ path: alias, redirectTo: path }] : [])];

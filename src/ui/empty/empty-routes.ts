import type { Route, Routes } from '@angular/router';

const page: Pick<Route, 'loadComponent'> = {
  loadComponent: () => import('./empty-page.component').then((m) => m.EmptyPageComponent),
};

/** Accepts every address of a section that isn't built yet. */
export const emptySection: Routes = [
  { path: '', pathMatch: 'full', ...page },
  { path: '**', ...page },
];

/** A dialog that isn't built yet: its title and a way out. */
export const emptyDialog = (path: string, title: string): Route => ({
  path,
  data: { title },
  loadComponent: () => import('./empty-dialog.component').then((m) => m.EmptyDialogComponent),
});

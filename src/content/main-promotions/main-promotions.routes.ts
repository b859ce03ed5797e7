/*
 * Puts the list and the details under one parent. The details page looks up `:id` with
 * `findPromotion`, as a position or a part of a redirection URL.
 */
import type { Routes } from '@angular/router';
import { MainPromotionsComponent } from './main-promotions.component';
import { PromotionDetailsComponent } from './promotion-details.component';
import { PromotionsListComponent } from './promotions-list.component';

export const mainPromotionsRoutes: Routes = [
  {
    path: '',
    component: MainPromotionsComponent,
    children: [
      { path: '', pathMatch: 'full', component: PromotionsListComponent },
      { path: ':id', component: PromotionDetailsComponent },
    ],
  },
];

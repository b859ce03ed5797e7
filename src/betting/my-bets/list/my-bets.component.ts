import { Component, inject } from '@angular/core';
import { ActivatedRoute, RouterOutlet } from '@angular/router';
import { ResultsService } from '../../../offer/store/results.service';
import { MyBetsService } from '../my-bets.service';

/** Frame for the pages of "Moje zakłady": the list of coupons, a single coupon, and its combinations. */
@Component({ selector: 'my-bets', imports: [RouterOutlet], template: `<router-outlet />` })
export class MyBetsComponent {
  constructor() {
    const itemsPerPage = inject(ActivatedRoute).snapshot.data['itemsPerPage'] as number;
    inject(MyBetsService).itemsPerPage = itemsPerPage;
    inject(ResultsService).itemsPerPage = itemsPerPage;
  }
}

import { Component, inject } from '@angular/core';
import { ActivatedRoute, RouterOutlet } from '@angular/router';
import { ResultsService } from '../../../offer/store/results.service';
import { MyBetsService } from '../my-bets.service';

/** The section of placed coupons: the list, a coupon, a group of its combinations. */
@Component({ selector: 'my-bets', imports: [RouterOutlet], template: `<router-outlet />` })
export class MyBetsComponent {
  constructor() {
    const itemsPerPage = inject(ActivatedRoute).snapshot.data['itemsPerPage'] as number;
    inject(MyBetsService).itemsPerPage = itemsPerPage;
    inject(ResultsService).itemsPerPage = itemsPerPage;
  }
}

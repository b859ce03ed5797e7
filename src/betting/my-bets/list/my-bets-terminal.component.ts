import { Component, DestroyRef, inject } from '@angular/core';
import { MainSiteContainerService } from '../../../core/page/main-site-container.service';
import { MyBetsComponent } from './my-bets.component';

/** On the shop terminal the coupons take the whole width. */
@Component({ selector: 'my-bets-terminal', imports: [MyBetsComponent], template: `<my-bets />` })
export class MyBetsTerminalComponent {
  constructor() {
    const { hideColumns } = inject(MainSiteContainerService);
    hideColumns.next(true);
    inject(DestroyRef).onDestroy(() => hideColumns.next(false));
  }
}

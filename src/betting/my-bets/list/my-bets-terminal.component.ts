import { Component, DestroyRef, inject } from '@angular/core';
import { MainSiteContainerService } from '../../../core/page/main-site-container.service';
import { MyBetsComponent } from './my-bets.component';

/** "Moje zakłady" on a shop terminal, where the page takes the full width. */
@Component({ selector: 'my-bets-terminal', imports: [MyBetsComponent], template: `<my-bets />` })
export class MyBetsTerminalComponent {
  constructor() {
    const { hideColumns } = inject(MainSiteContainerService);
    hideColumns.next(true);
    inject(DestroyRef).onDestroy(() => hideColumns.next(false));
  }
}

import { Component } from '@angular/core';
import { RouterOutlet } from '@angular/router';

/** Where every page opens, with the betslip beside it. */
@Component({
  selector: 'main-mobile-container',
  imports: [RouterOutlet],
  template: `
    <main><router-outlet /></main>
    <!-- The betslip panel stands here: @defer (on idle) { <betslip /> } -->
  `,
  styles: `
    :host {
      display: block;
      padding-bottom: var(--qv-bottom-bar);
    }
  `,
})
export class MainMobileContainerComponent {}

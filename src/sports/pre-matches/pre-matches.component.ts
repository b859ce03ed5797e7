import { Component } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { PageTitleComponent } from '../../offer/breadcrumb/page-title.component';

/** The section of matches to come. */
@Component({
  selector: 'pre-matches',
  imports: [PageTitleComponent, RouterOutlet],
  template: `<section><page-title /><router-outlet /></section>`,
})
export class PreMatchesComponent {}

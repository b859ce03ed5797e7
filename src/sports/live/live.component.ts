/*
 * Frame of the live section: the page title stays while the outlet below it changes pages.
 */
import { Component } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { PageTitleComponent } from '../../offer/breadcrumb/page-title.component';

@Component({
  selector: 'live',
  imports: [PageTitleComponent, RouterOutlet],
  template: `<section><page-title /><router-outlet /></section>`,
})
export class LiveComponent {}

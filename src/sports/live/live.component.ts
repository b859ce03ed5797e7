import { Component } from '@angular/core';
import { RouterOutlet } from '@angular/router';

/** The section of matches in play. */
@Component({
  selector: 'live',
  imports: [RouterOutlet],
  template: `<section><router-outlet /></section>`,
})
export class LiveComponent {}

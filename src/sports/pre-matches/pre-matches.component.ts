import { Component } from '@angular/core';
import { RouterOutlet } from '@angular/router';

/** The section of matches to come. */
@Component({
  selector: 'pre-matches',
  imports: [RouterOutlet],
  template: `<section><router-outlet /></section>`,
})
export class PreMatchesComponent {}

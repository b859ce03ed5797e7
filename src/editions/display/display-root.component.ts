import { Component, DOCUMENT, inject } from '@angular/core';
import { RouterOutlet } from '@angular/router';

/** Root component of a shop's screens. Nobody logs in, goes back or opens a menu there. */
@Component({
  selector: 'app-root',
  imports: [RouterOutlet],
  template: `
    <router-outlet name="modal" />
    <router-outlet (activate)="endSplash()" />
  `,
})
export class DisplayRootComponent {
  private readonly document = inject(DOCUMENT);

  protected endSplash(): void {
    this.document.querySelector('.qv-splash')?.classList.add('is-loaded');
  }
}

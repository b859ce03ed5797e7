import { Component, inject } from '@angular/core';
import { CONNECTION_PROBLEM } from '../../core/requests/loaded';
import { UnconfirmedMatches } from '../store/unconfirmed-matches.service';

/**
 * A notice above the bottom bar, visible wherever the page is scrolled to: the odds on this page aren't being updated.
 */
@Component({
  selector: 'connection-notice',
  template: `
    @if (isProblem()) {
      <p class="qv-banner is-error" role="alert">{{ text }}</p>
    }
  `,
  styles: `
    :host {
      position: sticky;
      z-index: var(--qv-z-bar);
      bottom: var(--qv-bottom-bar);
      display: block;
    }
    .qv-banner {
      border-radius: 0;
    }
  `,
})
export class ConnectionNoticeComponent {
  protected readonly isProblem = inject(UnconfirmedMatches).isProblem;
  protected readonly text = CONNECTION_PROBLEM;
}

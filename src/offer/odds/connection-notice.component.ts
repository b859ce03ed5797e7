import { Component, inject } from '@angular/core';
import { CONNECTION_PROBLEM } from '../../core/requests/loaded';
import { StaleMatches } from '../store/stale-matches.service';

/**
 * Tells the player that the odds on this page aren't being updated. The notice stays above the bottom bar while the
 * page scrolls.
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
  protected readonly isProblem = inject(StaleMatches).isProblem;
  protected readonly text = CONNECTION_PROBLEM;
}

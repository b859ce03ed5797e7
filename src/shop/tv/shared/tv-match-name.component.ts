import { Component, computed, input } from '@angular/core';
import type { Match } from '../../../records/match.model';

/** Where a match is played, and by whom. */
@Component({
  selector: 'tv-match-name',
  template: `
    <i class="fs fs-{{ match().sportsGroups?.[0]?.label }}"></i>
    <small>
      @if (time(); as time) {
        <b>{{ time }}</b>
      }
      {{ path() }}
    </small>
    @let side = match().participants;
    <div class="names" [class.is-single]="!side.away">
      <span>{{ side.home }}{{ side.away && ' -' }}</span
      >&ngsp;<span>{{ side.away }}</span>
    </div>
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: 1.5rem minmax(0, 1fr);
      column-gap: 0.75rem;
      align-items: center;
      line-height: 1.03;
      text-align: left;
    }
    .fs {
      grid-row: span 2;
      font-size: 1.5rem;
    }
    /* The lines are so close together that the letters' descenders would be cut off without the padding. */
    small,
    span {
      margin-bottom: -0.15em;
      padding-bottom: 0.15em;
      overflow: hidden;
      text-overflow: ellipsis;
      white-space: nowrap;
    }
    small {
      font-size: var(--qv-text-xs);
      font-stretch: var(--qv-narrow);
      color: var(--qv-ink-2);
    }
    b {
      margin-right: 0.25rem;
      color: var(--qv-ink);
    }
    /* Two lines of names fit into a match's row, as the names are small. */
    .names {
      font-size: 1.125rem;
      font-weight: 640;
      font-stretch: var(--qv-narrow);
    }
    /* Two opponents that don't fit side by side are shown one below the other. */
    span {
      display: inline-block;
      max-width: 100%;
      vertical-align: top;
    }
    .is-single {
      display: -webkit-box;
      overflow: hidden;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 2;
    }
    .is-single span {
      display: inline;
      white-space: normal;
    }
  `,
})
export class TvMatchNameComponent {
  readonly match = input.required<Match>();
  /** How far a live match has got, or when a coming one begins. */
  readonly time = input<string>();
  protected readonly path = computed(() => (this.match().sportsGroups ?? []).map(({ name }) => name).join(' / '));
}

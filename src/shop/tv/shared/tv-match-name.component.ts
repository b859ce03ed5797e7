/*
 * Draws a match beside its icon in two lines: a small one with the optional time and the path of
 * its groups, and below it the opponents. The icon and the path both derive from `sportsGroups`:
 * the icon takes its class from the first group's label, the path the names of all groups. The
 * opponents are read straight from `participants`. Without an `away` side the dash is left out,
 * and the single name may wrap to two lines.
 */
import { Component, computed, input } from '@angular/core';
import type { Match } from '../../../records/match.model';

/** A match's league and opponents, with its time if there is one. */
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
    /* Without the padding, letters such as "g" would be clipped, because the lines are so close together. */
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
    /* The names are small enough for two lines in a match's row. */
    .names {
      font-size: 1.125rem;
      font-weight: 640;
      font-stretch: var(--qv-narrow);
    }
    /* Opponents that don't fit side by side are shown one below the other. */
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
  /**
   * Reading this before the parent has bound it throws, so it must not be read in a constructor.
   */
  readonly match = input.required<Match>();
  /** The match clock of a live match, or the start time of an upcoming one. */
  readonly time = input<string>();
  /**
   * Groups named A, B and C give "A / B / C", in the order of the list. Without groups the path is
   * an empty string.
   */
  protected readonly path = computed(() => (this.match().sportsGroups ?? []).map(({ name }) => name).join(' / '));
}

import { DatePipe } from '@angular/common';
import { Component, computed, input } from '@angular/core';
import type { Match } from '../../records/match.model';
import { MATCH_ITEM_CSS_HEIGHT } from '../tv-shared/sizes';

/** A coming match: when, where, who. */
@Component({
  selector: '[soon-item]',
  imports: [DatePipe],
  host: { '[style.height.px]': 'height' },
  template: `
    <b>{{ match().date | date: 'HH:mm' }}</b>
    <i class="fs fs-{{ match().sportsGroups[0]?.label }}"></i>
    <div>
      <small>{{ path() }}</small>
      <span>{{ names() }}</span>
    </div>
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: 5rem 1.5rem minmax(0, 1fr);
      align-items: center;
      gap: 0.75rem;
      padding: 0 1.25rem;
      background: var(--qv-surface);
      box-shadow: inset 0 -1px var(--qv-line);
      line-height: 1.2;
      white-space: nowrap;
    }
    b {
      font-size: 1.5rem;
      font-weight: 760;
    }
    .fs {
      font-size: 1.5rem;
    }
    small,
    span {
      display: block;
      overflow: hidden;
      text-overflow: ellipsis;
    }
    small {
      font-size: var(--qv-text-xs);
      color: var(--qv-ink-2);
    }
    span {
      font-weight: 640;
      font-stretch: var(--qv-narrow);
    }
  `,
})
export class SoonItemComponent {
  readonly match = input.required<Match>();
  protected readonly height = MATCH_ITEM_CSS_HEIGHT;
  protected readonly path = computed(() => (this.match().sportsGroups ?? []).map(({ name }) => name).join(' / '));
  protected readonly names = computed(() => {
    const { home, away } = this.match().participants;
    return [home, away].filter(Boolean).join(' - ');
  });
}

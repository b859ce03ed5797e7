import { Component, ElementRef, afterRenderEffect, computed, inject, input, output, untracked } from '@angular/core';
import type { MarketsGroup } from '../../records/market.model';

/** Strip of tabs, one for each group of a match's markets. */
@Component({
  selector: 'markets-group-tab',
  host: { class: 'qv-strip sb-bet-nav', role: 'tablist' },
  template: `
    @for (tab of marketsGroups(); track tab.group.id) {
      <button
        type="button"
        role="tab"
        [id]="'markets-tab-' + tab.group.id"
        [attr.aria-controls]="'markets-' + tab.group.id"
        [class.is-active]="$index === active()"
        [attr.aria-selected]="$index === active()"
        (click)="selectChange.emit(tab.group.id)"
      >
        <span class="qv-cap">{{ tab.group.name }}</span>
      </button>
    }
  `,
})
export class MarketsGroupTabComponent {
  readonly marketsGroups = input.required<readonly MarketsGroup[]>();
  readonly position = input.required<number>();
  /** Id of the group whose tab was tapped. */
  readonly selectChange = output<number>();

  protected readonly active = computed(() => Math.min(Math.max(this.position(), 0), this.marketsGroups().length - 1));

  constructor() {
    const strip: HTMLElement = inject(ElementRef).nativeElement;
    let shown = 0;
    afterRenderEffect(() => {
      const tab = strip.children[this.active()];
      if (this.active() !== shown && tab) untracked(() => bringIntoView(strip, tab));
      shown = this.active();
    });
  }
}

/**
 * Scrolls the strip until the tab is fully visible. A tab that was hidden on the right goes to the left edge, so that
 * the tabs after it become visible, too.
 */
function bringIntoView(strip: HTMLElement, tab: Element): void {
  const seen = strip.getBoundingClientRect();
  const { left, right } = tab.getBoundingClientRect();
  if (left >= seen.left && right <= seen.right) return;
  strip.scrollBy({ left: left > seen.left ? left - seen.left : right - seen.right, behavior: 'smooth' });
}

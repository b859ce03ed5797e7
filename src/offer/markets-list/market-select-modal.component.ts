import { NgComponentOutlet } from '@angular/common';
import { Component, computed, effect, input, signal } from '@angular/core';
import { lazyCode } from '../../core/page/lazy-code';
import type { MarketChoice } from './market-select.service';

/** Maximum number of cells in a match row, including the cell for the market's line, such as 2.5 goals. */
const MOST_CELLS = 3;

/**
 * Heading of a list of matches: the name of the market shown and the titles above its odds. A tap on the name opens a
 * dialog for choosing another market.
 */
@Component({
  selector: 'market-select-modal',
  imports: [NgComponentOutlet],
  host: { class: 'qv-halves' },
  templateUrl: './market-select-modal.component.html',
  styleUrl: './market-select-modal.component.css',
})
export class MarketSelectModalComponent {
  readonly choice = input.required<MarketChoice>();
  /**
   * Whether the dialog is open. It is created only then, because a page can have many lists of matches, each with its
   * own heading and dialog.
   */
  protected readonly isOpen = signal(false);
  protected readonly dialog = lazyCode(() =>
    import('./market-options-dialog.component').then((m) => m.MarketOptionsDialogComponent),
  );
  protected readonly dialogInputs = computed(() => ({ choice: this.choice(), closed: () => this.isOpen.set(false) }));

  /**
   * Titles above the cells of a match row. In a market such as "over or under 2.5 goals", the first cell contains the
   * number 2.5 and often has no title. An empty title for such a cell keeps the other titles above their odds.
   */
  protected readonly titles = computed(() => {
    const { columns = [], hasLine = false } = this.choice().selectedType() ?? {};
    const titles = columns.filter(Boolean);
    return hasLine && titles.length < MOST_CELLS ? ['', ...titles] : titles;
  });

  constructor() {
    effect(() => this.choice().keep());
  }

  protected async open(): Promise<void> {
    if (await this.dialog.loadForTap()) this.isOpen.set(true);
  }
}

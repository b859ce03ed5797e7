import { NgComponentOutlet } from '@angular/common';
import { Component, computed, effect, input, signal } from '@angular/core';
import { lazyCode } from '../../core/page/lazy-code';
import type { MarketChoice } from './market-select.service';

/** The largest number of cells side by side in a match row, including the one for the market's line (such as 2.5). */
const MOST_CELLS = 3;

/** Heading of a list of matches: the market column shown, its titles, and the dialog that offers the others. */
@Component({
  selector: 'market-select-modal',
  imports: [NgComponentOutlet],
  host: { class: 'qv-halves' },
  templateUrl: './market-select-modal.component.html',
  styleUrl: './market-select-modal.component.css',
})
export class MarketSelectModalComponent {
  readonly choice = input.required<MarketChoice>();
  /** The dialog is created only when it opens, as every heading of a long list of matches could have one. */
  protected readonly isOpen = signal(false);
  protected readonly dialog = lazyCode(() =>
    import('./market-options-dialog.component').then((m) => m.MarketOptionsDialogComponent),
  );
  protected readonly dialogInputs = computed(() => ({ choice: this.choice(), closed: () => this.isOpen.set(false) }));

  /**
   * Titles above the odds. The cell for the market's line (such as 2.5) often has no title: then an empty one comes
   * first.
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

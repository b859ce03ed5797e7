/*
 * Splits the results of one match into home, draw and away columns and lets the player pick among
 * them. A button reports a click to `onSelectionToggled`, which gives a new pick its number,
 * closes gaps in the numbering and only then tells the parent. The picks aren't stored here:
 * `picks` and `numbered` read them from the child buttons on each call.
 */
import { DatePipe } from '@angular/common';
import { Component, computed, input, output, viewChildren } from '@angular/core';
import { JackpotBetsSelectionComponent } from './jackpot-bets-selection.component';
import { columnsOf, readStart } from './jackpot-rules';
import type { Jackpot, JackpotMarket, JackpotSelection } from './jackpot.model';

/** A match with its possible results in three columns: home wins, draws and away wins. */
@Component({
  selector: 'jackpot-bets-market',
  imports: [DatePipe, JackpotBetsSelectionComponent],
  host: { class: 'qv-group', role: 'group', '[attr.aria-label]': 'jackpotMarket().match.name' },
  template: `
    @for (column of columns(); track $index) {
      <div>
        <p>
          @if (column.winner) {
            <small class="qv-cap">wygrane</small>&ngsp;<b>{{ column.winner }}</b>
          } @else {
            <b>Remis</b>&ngsp;<small>{{ start() | date: 'dd.MM.yyyy' }} {{ start() | date: 'shortTime' }}</small>
          }
        </p>
        <div class="picks">
          @for (selection of column.selections; track selection.id) {
            <jackpot-bets-selection [jackpotSelection]="selection" (selectionToggled)="onSelectionToggled($event)" />
          }
        </div>
      </div>
    }
  `,
  styleUrl: './jackpot-bets-market.component.css',
})
export class JackpotBetsMarketComponent {
  readonly jackpotMarket = input.required<JackpotMarket>();
  readonly jackpot = input.required<Jackpot>();
  readonly selectionToggled = output<void>();

  /**
   * A column without `winner` makes the template show "Remis" and the start time instead of a
   * team. The order home, draw, away also decides the order of `buttons`, and so of `picks`.
   */
  protected readonly columns = computed(() => {
    const { homeWin, draw, awayWin } = columnsOf(this.jackpotMarket(), this.jackpot().marketTypeName);
    const { home, away } = this.jackpotMarket().match.participants;
    return [{ winner: home, selections: homeWin }, { selections: draw }, { winner: away, selections: awayWin }];
  });
  protected readonly start = computed(() => readStart(this.jackpotMarket().match.date));
  private readonly buttons = viewChildren(JackpotBetsSelectionComponent);

  /** The results that the player has picked, column by column. */
  get picks(): JackpotSelection[] {
    return this.buttons()
      .filter((button) => button.isSelected())
      .map((button) => button.jackpotSelection());
  }

  protected onSelectionToggled(button: JackpotBetsSelectionComponent): void {
    // A new pick still has number 0 here, so `numbered` doesn't count it: after two earlier picks
    // it gets 3. A cleared button has already set its own number to 0.
    if (button.isSelected()) button.betLineCssIndex.set(this.getNextBetLineCssIndex());
    this.updateColors();
    this.selectionToggled.emit();
  }

  private getNextBetLineCssIndex(): number {
    return this.numbered().length + 1;
  }

  /** Renumbers the picked results, so that no number is missing. Each number has its own shade of blue. */
  private updateColors(): void {
    // `filter` has returned a new array, so sorting it leaves the order of `buttons` alone. When
    // the first of three picks is cleared, 2 and 3 become 1 and 2.
    this.numbered()
      .sort((a, b) => a.betLineCssIndex() - b.betLineCssIndex())
      .forEach((button, index) => button.betLineCssIndex.set(index + 1));
  }

  private numbered(): JackpotBetsSelectionComponent[] {
    return this.buttons().filter((button) => button.betLineCssIndex() > 0);
  }
}

/*
 * Holds whether one result is picked and reports each change to the market component around it.
 * The number of the pick is assigned by that parent, in its handler for `selectionToggled`; the
 * button itself only resets it to 0. A click on a picked button and a signal from `JackpotService`
 * both end in `clearSelection`, so the parent hears of either.
 */
import { Component, inject, input, output, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { JackpotSelection } from './jackpot.model';
import { JackpotService } from './jackpot.service';

/** Button for one possible result of a match. */
@Component({
  selector: 'jackpot-bets-selection',
  template: `
    <button
      type="button"
      class="qv-odds {{ isSelected() ? 'bet-choosen bet-line-' + betLineCssIndex() : '' }}"
      [attr.aria-pressed]="isSelected()"
      (click)="toggle()"
    >
      {{ jackpotSelection().name }}
    </button>
  `,
  styles: `
    :host {
      display: grid;
      border-radius: var(--qv-r);
    }
    /* The first result picked in a match has the lightest blue, and each further one is darker. */
    .bet-choosen {
      --depth: 70%;
      --shade: rgb(11 16 32 / var(--depth));
      background: linear-gradient(var(--shade), var(--shade)) var(--qv-accent);
      color: var(--qv-on-accent);
      box-shadow: none;
    }
    .bet-line-1 {
      --depth: 0%;
    }
    .bet-line-2 {
      --depth: 20%;
    }
    .bet-line-3 {
      --depth: 35%;
    }
    .bet-line-4 {
      --depth: 50%;
    }
    .bet-line-5 {
      --depth: 60%;
    }
  `,
})
export class JackpotBetsSelectionComponent {
  readonly jackpotSelection = input.required<JackpotSelection>();
  readonly selectionToggled = output<JackpotBetsSelectionComponent>();

  readonly isSelected = signal(false);
  /** 1 if this result was picked first in its match, 2 if it was picked second, and so on. 0 if it isn't picked. */
  readonly betLineCssIndex = signal(0);

  /**
   * Falsy values are ignored, and so are buttons without a pick, which therefore emit nothing.
   * `takeUntilDestroyed` needs the injection context of the constructor and ends the subscription
   * together with the button.
   */
  constructor() {
    inject(JackpotService)
      .clearSelections.pipe(takeUntilDestroyed())
      .subscribe((clear) => clear && this.isSelected() && this.clearSelection());
  }

  protected toggle(): void {
    if (this.isSelected()) return this.clearSelection();
    this.isSelected.set(true);
    this.selectionToggled.emit(this);
  }

  /**
   * Both signals change before the event, because the parent reads them in its handler. With the
   * old number still set, the result would keep its place in the numbering.
   */
  clearSelection(): void {
    this.isSelected.set(false);
    this.betLineCssIndex.set(0);
    this.selectionToggled.emit(this);
  }
}

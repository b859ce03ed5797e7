/*
 * Shows one stake with its winnings, multiplies it by the number of lines and sends the bet. The
 * number of lines comes from the parent, while the page has already left the picks and the
 * jackpot's id in `JackpotService`, so `placeBet` passes just the total.
 */
import { Component, computed, inject, input } from '@angular/core';
import { totalStake } from './jackpot-rules';
import type { JackpotStake } from './jackpot.model';
import { JackpotService, shownCurrency } from './jackpot.service';

/** One of the stakes that the player can choose from. Shows the winnings and a button that places the bet. */
@Component({
  selector: 'li[jackpot-bets-stake]',
  template: `
    @let level = jackpotStake();
    <p class="win">
      <span class="qv-cap">wygrana</span>&ngsp;<b>{{ level.winnings }} {{ currency() }}</b>
    </p>
    <p>Stawka: {{ level.value }} {{ currency() }} x {{ linesCount() }}</p>
    <p class="total">
      @if (linesCount() > 1) {
        Stawka całkowita: <b>{{ total() }} {{ currency() }}</b>
      }
    </p>
    <button type="button" class="qv-btn qv-btn-main" [disabled]="!canPlace()" (click)="placeBet()">
      {{ level.value }} {{ currency() }}
    </button>
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr) minmax(7rem, auto);
      column-gap: var(--qv-3);
      padding: var(--qv-3) 0;
      box-shadow: inset 0 1px var(--qv-line);
      font-size: var(--qv-text-sm);
      color: var(--qv-ink-2);
    }
    p {
      grid-column: 1;
    }
    b {
      color: var(--qv-ink);
      white-space: nowrap;
    }
    .win b {
      font-size: var(--qv-text-lg);
    }
    /* The empty line keeps its height, so that nothing moves when the total appears. */
    .total {
      min-height: 1lh;
    }
    button {
      grid-area: 1 / 2 / span 3;
      align-self: center;
      white-space: nowrap;
    }
  `,
})
export class JackpotBetsStakeComponent {
  /**
   * Must stay above `canPlace`, whose initializer reads it.
   */
  private readonly jackpotService = inject(JackpotService);

  readonly jackpotStake = input.required<JackpotStake>();
  readonly linesCount = input.required<number>();
  protected readonly currency = shownCurrency();
  /**
   * This is the signal itself and not its value, so the button follows each change that the page
   * makes as picks come and go.
   */
  protected readonly canPlace = this.jackpotService.enablePlaceBet;
  /**
   * A stake of 5 with 6 lines gives 30. With one line the total equals the stake, and the template
   * leaves its text out.
   */
  protected readonly total = computed(() => totalStake(this.jackpotStake().value, this.linesCount()));

  protected placeBet(): void {
    this.jackpotService.placeBet(this.total());
  }
}

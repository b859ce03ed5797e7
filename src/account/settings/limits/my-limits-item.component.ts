import { Component, computed, input, output } from '@angular/core';
import { MyLimitType } from '../../../records/limits.model';
import type { MyLimit } from '../../../records/my-limit.model';

const NAMES: Partial<Record<string, string>> = {
  [MyLimitType.WAGER]: 'Obrót',
  [MyLimitType.DEPOSIT]: 'Wpłata',
  [MyLimitType.LOST]: 'Przegrana',
  [MyLimitType.GAME_SESSION_TIME]: 'Czas gry',
};

/** One limit of the player. Each value has its own line, because nine columns don't fit a phone. */
@Component({
  selector: 'tr[my-limits-item]',
  template: `
    <th scope="row"><span>Rodzaj limitu</span> {{ name() }}</th>
    @for (cell of cells(); track cell.label) {
      <td>
        <span>{{ cell.label }}</span> {{ cell.value }}
      </td>
    }
    @if (isSet()) {
      <td>
        <button type="button" class="qv-btn qv-btn-sm" [attr.aria-busy]="isBusy()" (click)="clear.emit()">
          Wyczyść
        </button>
      </td>
    }
  `,
  styleUrl: '../../pages/card-rows.css',
})
export class MyLimitsItemComponent {
  readonly myLimit = input.required<MyLimit>();
  readonly isBusy = input(false);
  readonly clear = output<void>();

  protected readonly name = computed(() => NAMES[this.myLimit().type]);
  protected readonly isSet = computed(() => !!Number(this.myLimit().limit));
  protected readonly cells = computed(() => {
    const limit = this.myLimit();
    const byDay = limit.type === MyLimitType.GAME_SESSION_TIME ? 'Tylko D (dzień)' : undefined;
    const cells = [
      { label: 'Okres', value: byDay ?? limit.period },
      { label: 'Limit', value: limit.limit },
      { label: 'Użyty', value: limit.used },
      { label: 'Reset', value: byDay ?? limit.resetDate },
      { label: 'Przyszły okres', value: byDay ?? limit.futurePeriod },
      { label: 'Przyszły limit', value: limit.futureLimit },
      { label: 'Przyszły limit ważny od', value: limit.futureValidFrom },
    ];
    return cells.filter(({ value }) => value !== null && value !== undefined);
  });
}

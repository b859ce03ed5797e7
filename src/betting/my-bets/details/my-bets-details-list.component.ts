import { Component, computed, inject, input, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { RateFormatTransformPipe } from '../../../offer/odds/rate-format-transform.pipe';
import { RateService } from '../../../offer/odds/rate.service';
import type { MyBet, PlacedBet } from '../../../records/my-bet.model';
import { SelectionStatus } from '../../../records/selection-status';
import { TablesorterService } from '../../../ui/lists/tablesorter.service';
import { DateTextPipe } from '../../../ui/pipes/date-text.pipe';
import { uniqueBetItems } from '../../coupon/coupon';
import { TablesorterButtonMobileComponent } from '../list/tablesorter-button-mobile.component';

const COLUMNS = [
  { label: 'data', value: 'item.match.date' },
  { label: 'wydarzenia', value: 'item.match.name' },
  { label: 'kurs', value: 'rate.decimal' },
  { label: 'status', value: 'item.status.name' },
];

/** A sortable table of the selections of a coupon, or of one of its combinations. */
@Component({
  selector: 'my-bets-details-list',
  imports: [DateTextPipe, RateFormatTransformPipe, TablesorterButtonMobileComponent],
  templateUrl: './my-bets-details-list.component.html',
  styleUrl: './my-bets-details-list.component.css',
})
export class MyBetsDetailsListComponent {
  readonly type = input.required<MyBet['type']>();
  readonly bets = input.required<readonly PlacedBet[]>();

  private readonly sorter = inject(TablesorterService);
  protected readonly rateType = toSignal(inject(RateService).type, { requireSync: true });
  protected readonly columns = COLUMNS;
  protected readonly sort = signal('');

  private readonly selections = computed(() =>
    uniqueBetItems(this.bets()).map(({ item }) => {
      const groups = [0, 1, 2].map((at) => item.match.sportsGroups[at]);
      const isSystem = this.type() === 'system';
      return {
        item,
        rate: item.rate,
        groups: groups.map((group) => group?.name ?? '').join(' / '),
        isLive: !isSystem && item.isLive && item.status?.label === SelectionStatus.Open,
        isBanker: isSystem && item.isBanker,
      };
    }),
  );
  protected readonly rows = computed(() =>
    this.sort() ? this.selections().toSorted(this.sorter.dynamicSort(this.sort())) : this.selections(),
  );
}

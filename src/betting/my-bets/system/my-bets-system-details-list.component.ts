import { DecimalPipe } from '@angular/common';
import { Component, computed, inject, input, signal } from '@angular/core';
import { Router } from '@angular/router';
import type { MyBet } from '../../../records/my-bet.model';
import { TablesorterService } from '../../../ui/lists/tablesorter.service';
import { AmountPipe } from '../../../ui/pipes/amount.pipe';
import { FigureComponent } from '../../../ui/views/figure.component';
import { type CombinationItem, combinationItems } from '../../coupon/combination-item';
import { isCashedOut, isOpen } from '../../coupon/coupon';
import { TablesorterButtonMobileComponent } from '../list/tablesorter-button-mobile.component';

/** The table of a system coupon, with one row for each combination size. */
@Component({
  selector: 'my-bets-system-details-list',
  imports: [AmountPipe, DecimalPipe, FigureComponent, TablesorterButtonMobileComponent],
  templateUrl: './my-bets-system-details-list.component.html',
  styleUrl: './my-bets-system-details-list.component.css',
})
export class MyBetsSystemDetailsListComponent {
  readonly myBet = input.required<MyBet>();
  private readonly router = inject(Router);
  private readonly sorter = inject(TablesorterService);

  protected readonly sort = signal('');
  protected readonly isOpen = computed(() => isOpen(this.myBet()));
  protected readonly isCashedOut = computed(() => isCashedOut(this.myBet()));
  protected readonly columns = computed(() => [
    { label: 'Opis', value: 'description' },
    { label: 'Stawka', value: 'stake' },
    { label: 'wygrana', value: this.isOpen() ? 'maxPayout' : 'winnings' },
  ]);
  private readonly combinationItems = computed(() => combinationItems(this.myBet()));
  protected readonly rows = computed(() =>
    this.sort() ? this.combinationItems().toSorted(this.sorter.dynamicSort(this.sort())) : this.combinationItems(),
  );

  /** Opens the combinations of a row. A row of single bets has none. */
  protected showDetails({ numberOfWinSelections, index }: CombinationItem): void {
    if (numberOfWinSelections > 1) void this.router.navigate(['/en/bets/my-bets', this.myBet().uuid, index]);
  }
}

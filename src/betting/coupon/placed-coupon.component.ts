import { DatePipe } from '@angular/common';
import { Component, computed, inject, input } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { RateFormatTransformPipe } from '../../offer/odds/rate-format-transform.pipe';
import { RateService } from '../../offer/odds/rate.service';
import type { MyBet } from '../../records/my-bet.model';
import { StakePipe } from '../../ui/pipes/stake.pipe';
import { prepareSystemData } from './system-data';

const TYPE_NAMES: Record<MyBet['type'], string> = { single: 'Pojedynczy', combi: 'Kombi', system: 'System' };

/** Shows a placed coupon in the style of a printed ticket. The parent component adds the winnings. */
@Component({
  selector: 'placed-coupon',
  imports: [DatePipe, RateFormatTransformPipe, StakePipe],
  template: `
    @let bet = coupon();
    <header>
      <img src="img/placed/logo.png" alt="" />
      <p>Typ: {{ typeNames[bet.type] }} data: {{ bet.created | date: 'shortDate' }}</p>
    </header>
    <img class="edge" src="img/placed/top.png" alt="" />
    <ul>
      @for (item of items(); track $index) {
        <li [class.is-banker]="hasOdds() && systemData() && item.isBanker">
          <span>
            <b>{{ item.match.name }}</b>
            {{ item.selection.market.name }}: {{ item.selection.name }}
          </span>
          @if (hasOdds()) {
            <b>{{ item.rate | rateFormatTransform: rateType() }}</b>
          }
        </li>
      }
    </ul>
    <dl>
      @if (systemData(); as system) {
        <div class="figure">
          <dt>System</dt>
          <dd>{{ system.types }}</dd>
        </div>
      }
      <div class="figure">
        <dt>Stawka całkowita</dt>
        <dd>{{ bet.totalStake.gross | stake: bet.currency }}</dd>
      </div>
      @if (tax(); as tax) {
        <div class="figure">
          <dt>{{ tax.name }}</dt>
          <dd>{{ tax.amount | stake: bet.currency }}</dd>
        </div>
      }
      @if (bet.type === 'combi') {
        <div class="figure">
          <dt>Kurs całkowity</dt>
          <dd>{{ bet.totalRate | rateFormatTransform: rateType() }}</dd>
        </div>
      } @else {
        <div class="figure">
          <dt>Liczba zakładów</dt>
          <dd>{{ bet.bets.length }}</dd>
        </div>
      }
      <ng-content />
    </dl>
  `,
  styleUrl: './placed-coupon.css',
  styles: ':host { display: contents; }',
})
export class PlacedCouponComponent {
  readonly coupon = input.required<MyBet>();
  readonly tax = input<{ name: string; amount: number }>();
  /** Whether to show the odds and, for a system, the bankers. */
  readonly hasOdds = input(true);

  protected readonly typeNames = TYPE_NAMES;
  protected readonly rateType = toSignal(inject(RateService).type, { requireSync: true });
  protected readonly systemData = computed(() =>
    this.coupon().type === 'system' ? prepareSystemData(this.coupon()) : undefined,
  );
  protected readonly items = computed(
    () => this.systemData()?.betItems ?? this.coupon().bets.flatMap(({ betItems }) => betItems),
  );
}

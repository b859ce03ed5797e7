import { DatePipe, DecimalPipe } from '@angular/common';
import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { AuthorizationService } from '../../session/authorization.service';
import { ListEndComponent } from '../lists/list-end.component';
import { playerPages } from '../lists/player-pages';
import { MyBonusesService } from './my-bonuses.service';

/** Bonuses that were granted, and how far their turnover has come. */
@Component({
  selector: 'expired',
  imports: [DatePipe, DecimalPipe, ListEndComponent],
  templateUrl: './expired.component.html',
  styleUrl: '../lists/list-table.css',
})
export class ExpiredComponent {
  private readonly myBonusesService = inject(MyBonusesService);
  protected readonly bonuses = playerPages((page) => this.myBonusesService.listBonuses(page));
  /** The bonuses themselves come without one. */
  protected readonly currency = toSignal(inject(AuthorizationService).currency);
}

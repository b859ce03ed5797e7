import { DecimalPipe } from '@angular/common';
import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { AuthorizationService } from '../../../session/authorization.service';
import { DateTextPipe } from '../../../ui/pipes/date-text.pipe';
import { ListEndComponent } from '../../pages/list-end.component';
import { playerPages } from '../../pages/player-pages';
import { MyBonusesService } from '../my-bonuses.service';

/**
 * The page "Wygasłe bonusy". Despite its name, it lists all granted bonuses, not only expired ones, and how much of the
 * required turnover the player has reached.
 */
@Component({
  selector: 'expired',
  imports: [DateTextPipe, DecimalPipe, ListEndComponent],
  templateUrl: './expired.component.html',
  styleUrls: ['../../pages/list-table.css', '../../pages/narrow-rows.css'],
  styles: ':host { --narrow-columns: 5.25rem 4.25rem minmax(0, 1fr); --narrow-under: 3; }',
})
export class ExpiredComponent {
  private readonly myBonusesService = inject(MyBonusesService);
  protected readonly bonuses = playerPages((page) => this.myBonusesService.listBonuses(page));
  /** Currency of the player's account. The wallet service doesn't send a currency with granted bonuses. */
  protected readonly currency = toSignal(inject(AuthorizationService).currency);
}

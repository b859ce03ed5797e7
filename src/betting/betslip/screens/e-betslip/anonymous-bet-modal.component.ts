import { Component, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ModalComponent } from '../../../../ui/dialogs/modal.component';
import type { Participants } from '../../../../records/match.model';
import { AnonymousBetService } from '../../services/e-betslip/anonymous-bet.service';
import type { BetslipDifferences } from '../../services/e-betslip/differences';
import { TypeStateService } from '../../services/types/type-state.service';

/** After an e-coupon was loaded, shows what has changed since it was stored, such as the odds. */
@Component({
  selector: 'anonymous-bet-modal',
  imports: [ModalComponent],
  templateUrl: './anonymous-bet-modal.component.html',
  styleUrl: './anonymous-bet-modal.component.css',
})
export class AnonymousBetModalComponent {
  protected readonly data = signal<BetslipDifferences | undefined>(undefined);
  protected readonly typeStates = inject(TypeStateService).typeStates;

  constructor() {
    inject(AnonymousBetService)
      .dataReadySubject.pipe(takeUntilDestroyed())
      .subscribe((differences) => this.data.set(differences));
  }

  protected participantsOf({ home, away }: Participants): string {
    return away ? `${home} - ${away}` : home;
  }

  onClose(): void {
    this.data.set(undefined);
  }
}

import { Component, inject, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { AuthorizationService } from '../../session/authorization.service';
import { ModalComponent } from '../../ui/dialogs/modal.component';
import { BonusComponent } from './bonus.component';
import { BonusService } from './bonus.service';

/** After a login, offers the player his win multiplier. */
@Component({
  selector: 'bonus-modal',
  imports: [BonusComponent, ModalComponent],
  template: `
    <app-modal [autoOpen]="false">
      <span class="modal-header">TWÓJ BONUS Z MNOŻNIKIEM</span>
      <div class="modal-context">
        <h3>Wykorzystaj bonus</h3>
        <p>
          Aktywuj swój Bonus z Mnożnikiem. Użyj darmowy mnożnik, aby zwiekszyć sowją wygraną! Jeśli Twój zakład spełni
          warunki bonusu, wówczas na Twoim kuponie przycisk zawarcia zakładu będzie aktywny. Po prostu naciśnij przycisk
          zawarcia zakładu i gotowe!
        </p>
        <bonus />
        <button type="button" class="qv-btn qv-btn-main" (click)="modal().close()">Zamknij</button>
      </div>
    </app-modal>
  `,
  styles: `
    .modal-context {
      display: grid;
      gap: var(--qv-3);
    }
    h3 {
      font-size: var(--qv-text-md);
      font-weight: var(--qv-bold);
    }
    p {
      color: var(--qv-ink-2);
    }
  `,
})
export class BonusModalComponent {
  protected readonly modal = viewChild.required(ModalComponent);

  constructor() {
    const bonusService = inject(BonusService);
    inject(AuthorizationService)
      .isLoggedIn.pipe(takeUntilDestroyed())
      .subscribe((isLoggedIn) => {
        if (!isLoggedIn) return;
        // `isLoggedIn` may emit before the dialog has been rendered.
        queueMicrotask(() => this.modal().show());
        void bonusService.getBonuses();
      });
  }
}

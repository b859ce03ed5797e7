import { Component, DestroyRef, Directive, inject, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import type { Observable } from 'rxjs';
import { DialogOutletService } from '../../../core/dialogs/dialog-outlet.service';
import { AuthorizationService } from '../../../session/authorization.service';
import { PlayerSession } from '../../../session/player-session';
import { NavModalComponent } from './nav-modal.component';
import { PaymentService } from '../payment.service';

const isPageRestored = (): boolean => {
  const [start] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  return !!start && start.type !== 'navigate';
};

/** Shows how the last deposit ended. If the payment service's message can't be loaded, a general message is shown. */
@Directive()
export abstract class DepositModalBaseComponent {
  protected readonly paymentService = inject(PaymentService);
  private readonly dialogs = inject(DialogOutletService);
  private readonly destroyRef = inject(DestroyRef);

  protected abstract readonly modalClasses: 'modal-success' | 'modal-error';
  private readonly session = inject(PlayerSession);
  protected readonly serverMessage = this.session.state('');
  protected readonly modal = viewChild(NavModalComponent);
  /**
   * True if the page was reloaded or its tab restored. The player has then already seen this dialog, so it must not
   * appear again.
   */
  private readonly wasShownBefore = !inject(Router).lastSuccessfulNavigation() && isPageRestored();

  constructor() {
    inject(AuthorizationService).intervalBalanceRequest();
  }

  protected tell(message: Observable<{ message?: string }>, route: string, otherwise: string): void {
    const close = () => void this.dialogs.close(route);
    if (this.wasShownBefore) return close();
    this.session.changed$.pipe(takeUntilDestroyed(this.destroyRef)).subscribe(close);
    message.pipe(this.session.forThisPlayer(), takeUntilDestroyed(this.destroyRef)).subscribe({
      next: (answer) => {
        if (answer?.message) this.serverMessage.set(answer.message);
        // Without a message, the dialog is invisible, so it is closed.
        else close();
      },
      error: () => this.serverMessage.set(otherwise),
    });
  }
}

@Component({
  selector: 'deposit-modal-success',
  imports: [NavModalComponent],
  templateUrl: './deposit-modal.component.html',
  styleUrl: './deposit-modal.css',
})
export class DepositModalSuccessComponent extends DepositModalBaseComponent {
  protected readonly modalClasses = 'modal-success';

  constructor() {
    super();
    this.tell(this.paymentService.getLastDepositSuccessMessage(), 'success', 'Wpłata zakończona sukcesem.');
  }
}

@Component({
  selector: 'deposit-modal-fail',
  imports: [NavModalComponent],
  templateUrl: './deposit-modal.component.html',
  styleUrl: './deposit-modal.css',
})
export class DepositModalFailComponent extends DepositModalBaseComponent {
  protected readonly modalClasses = 'modal-error';

  constructor() {
    super();
    this.tell(this.paymentService.getLastDepositFailMessage(), 'fail', 'Wpłata nie powiodła się.');
  }
}

@Component({
  selector: 'deposit-modal-abort',
  imports: [NavModalComponent],
  templateUrl: './deposit-modal.component.html',
  styleUrl: './deposit-modal.css',
})
export class DepositModalAbortComponent extends DepositModalBaseComponent {
  protected readonly modalClasses = 'modal-error';

  constructor() {
    super();
    this.tell(this.paymentService.getLastDepositAbortMessage(), 'abort', 'Wpłata została przerwana.');
  }
}

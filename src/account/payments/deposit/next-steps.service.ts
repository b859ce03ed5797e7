import { Service, inject } from '@angular/core';
import { Router } from '@angular/router';
import { READING_TIME, SnackbarService } from '../../../core/messages/snackbar.service';
import type { BlikApplication } from '../../../records/payments.model';
import { PlayerSession } from '../../../session/player-session';
import type { PaymentBody } from '../form/payment-body';
import type { BonusChoice } from './bonus-chooser.component';

/** What a deposit needs of its player before it can go on. */
export type NextStep =
  | { name: 'provider'; page: string }
  /** The player has to choose his bank's application. The deposit is then sent once more, with what was entered. */
  | { name: 'applications'; applications: readonly BlikApplication[]; values: PaymentBody; choice: BonusChoice };

export const WAITS_AT_PROVIDER = 'Twoja wpłata czeka na potwierdzenie w Cashvio.';
const NOTICES: Record<NextStep['name'], string> = {
  provider: WAITS_AT_PROVIDER,
  applications: 'Twoja wpłata czeka na wybór aplikacji.',
};

/**
 * Brings a deposit's next step to the form of its method. If the player has left that form, a notice leads him back.
 */
@Service()
export class NextSteps {
  private readonly router = inject(Router);
  private readonly snackbar = inject(SnackbarService);
  private readonly forms = new Map<number, (step: NextStep) => void>();
  private readonly steps = inject(PlayerSession).state<
    Readonly<Partial<Record<number, { step: NextStep; shownAt?: number }>>>
  >({});

  show(method: number, step: NextStep): void {
    const show = this.forms.get(method);
    this.steps.update((all) => ({ ...all, [method]: { step, shownAt: show && Date.now() } }));
    if (show) return show(step);
    this.snackbar.show({
      content: NOTICES[step.name],
      action: { name: 'Dokończ', run: () => void this.router.navigateByUrl('/pl/platnosci/wplata') },
    });
  }

  /**
   * Called by the form of a deposit method: `show` gets the next steps as long as the form is on the page. Returns a
   * function for the form to call when it closes.
   */
  register(method: number, show: (step: NextStep) => void): () => void {
    this.forms.set(method, show);
    const waiting = this.steps()[method];
    if (waiting && waiting.shownAt === undefined) this.show(method, waiting.step);
    return () => {
      this.forms.delete(method);
      const { step, shownAt = 0 } = this.steps()[method] ?? {};
      // A player who leaves the form this soon can't have read the deposit's next step: a notice leads him back to it.
      if (step && Date.now() - shownAt < READING_TIME) this.show(method, step);
    };
  }

  /** The player has answered the next step of this method's deposit. */
  end(method: number): void {
    this.steps.update((all) => ({ ...all, [method]: undefined }));
  }
}

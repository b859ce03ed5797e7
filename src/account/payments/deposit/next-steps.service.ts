import { Service, inject } from '@angular/core';
import { Router } from '@angular/router';
import { READING_TIME, SnackbarService } from '../../../core/messages/snackbar.service';
import type { BlikApplication } from '../../../records/payments.model';
import { PlayerSession } from '../../../session/player-session';
import type { PaymentBody } from '../form/payment-body';
import type { BonusChoice } from './bonus-chooser.component';

/** A step that the player has to complete before his deposit can go on. */
export type NextStep =
  | { name: 'provider'; page: string }
  /** The player has to choose his banking app. The deposit is then sent again with the same values. */
  | { name: 'applications'; applications: readonly BlikApplication[]; values: PaymentBody; choice: BonusChoice };

export const WAITS_AT_PROVIDER = 'Twoja wpłata czeka na potwierdzenie w Cashvio.';
const NOTICES: Record<NextStep['name'], string> = {
  provider: WAITS_AT_PROVIDER,
  applications: 'Twoja wpłata czeka na wybór aplikacji.',
};

/**
 * Shows the next step of a deposit in the deposit method's form. If the player has left the page with that form, a
 * notice links to it.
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
   * Called by each deposit form when its page opens, even if the form is still folded. `show` receives the next steps.
   * The form has to call the returned function when the player leaves the page.
   */
  register(method: number, show: (step: NextStep) => void): () => void {
    this.forms.set(method, show);
    const waiting = this.steps()[method];
    if (waiting && waiting.shownAt === undefined) this.show(method, waiting.step);
    return () => {
      this.forms.delete(method);
      const { step, shownAt = 0 } = this.steps()[method] ?? {};
      // The player has left the form before he could read the next step, so a notice leads him back.
      if (step && Date.now() - shownAt < READING_TIME) this.show(method, step);
    };
  }

  /** Removes the pending step of this deposit method. */
  end(method: number): void {
    this.steps.update((all) => ({ ...all, [method]: undefined }));
  }
}

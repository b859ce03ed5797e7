/*
 * Sends the promo code that the player has typed and shows either the bonus or the reason for
 * failure in a dialog. `onSubmit` hands the request to `commands` together with a check that can
 * recognise success from the bonus queue. Everything the page shows is cleared when the session
 * changes.
 */
import { Component, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';
import { firstValueFrom } from 'rxjs';
import { ifValid } from '../../../core/requests/command';
import type { QueuedBonus } from '../../../records/bonuses.model';
import type { UserApiError } from '../../../records/session.model';
import { AuthorizationService } from '../../../session/authorization.service';
import { type Result, commands, unknownOutcomeMessage } from '../../../session/commands';
import { type OutcomeCheck, stateBefore } from '../../../session/outcome-checks';
import { PlayerSession } from '../../../session/player-session';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { WalletService } from '../../bonuses/wallet.service';

const APPLIED = 'Bonus został dodany do Twojego konta';
const WRONG_CODE = 'Niepoprawny kod promocyjny';
const UNKNOWN = unknownOutcomeMessage('Zanim spróbujesz ponownie, sprawdź swoje bonusy.');

interface AppliedPromocode {
  bonus: { amount: number | string; currency: string };
}

/** Lets the player redeem a promo code for a bonus. */
@Component({
  selector: 'promocode-page',
  imports: [ModalComponent, ReactiveFormsModule],
  templateUrl: './promocode-page.component.html',
  styleUrl: './promocode-page.component.css',
})
export class PromocodePageComponent {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly wallet = inject(WalletService);
  private readonly commands = commands();
  private readonly session = inject(PlayerSession);
  /**
   * Exists only once the view has been created; reading it sooner throws.
   */
  private readonly feedbackModal = viewChild.required(ModalComponent);

  /**
   * `nonNullable` makes `reset()` go back to an empty string instead of null, so the value stays a
   * string.
   */
  protected readonly promocodeForm = new FormGroup({ promocode: new FormControl('', { nonNullable: true }) });
  protected readonly appliedPromocode = signal<AppliedPromocode | undefined>(undefined);
  protected readonly appliedText = APPLIED;
  protected readonly modalMessage = signal(WRONG_CODE);
  protected readonly isSending = this.commands.isSending;

  constructor() {
    // Clears the page when another player logs in. A promo code is worth money, so the next player must not see it.
    this.session.changed$.pipe(takeUntilDestroyed()).subscribe(() => {
      this.promocodeForm.reset();
      this.feedbackModal().hide();
      this.closeModal();
    });
  }

  protected async onSubmit(): Promise<void> {
    const { promocode } = this.promocodeForm.getRawValue();
    // An empty field ends here, without a request.
    if (!promocode) return this.showErrorMessage(WRONG_CODE);
    const result = await this.commands.send(
      this.authorizationService.usePromocode(promocode).withParser(ifValid(isApplied)),
      {
        ...this.newBonus(),
        movesMoney: true,
        unknown: UNKNOWN,
        notice: (result) => (result.state === 'done' ? APPLIED : messageOf(result)),
      },
    );
    // Without a result there is nothing to tell: no dialog opens and the code stays in the field.
    if (!result) return;
    if (result.state !== 'done') return this.showErrorMessage(messageOf(result));
    // The bonus is set before the dialog opens, so that it is there when the dialog shows. The
    // field is emptied only on this path; after a failure the player can correct the code or send
    // it again.
    this.appliedPromocode.set(result.answer);
    this.feedbackModal().show();
    this.promocodeForm.reset();
  }

  protected closeModal(): void {
    this.appliedPromocode.set(undefined);
  }

  /**
   * Finds out whether a promo code was accepted although the response was lost. An accepted code adds a bonus to the
   * queue.
   */
  private newBonus(): OutcomeCheck<AppliedPromocode> {
    // A function, because the queue is needed twice: as it was before the code was sent and as it
    // is when the outcome is checked.
    const read = () => this.wallet.readWhole<QueuedBonus>('bonusQueue');
    const { readBefore, state } = stateBefore(read);
    return {
      readBefore,
      checkOutcome: async () => {
        // The comparison depends on this being the earlier queue. If it were read after the code
        // was accepted, the new bonus would be in both lists and never be found.
        const before = await state();
        // With ids 4 and 7 before and 4, 7 and 9 now, bonus 9 counts as the one from the code, and
        // its amount and currency make up the answer. If several are new, the first in the list is
        // taken; if none is, the check returns false.
        const added = (await firstValueFrom(read())).find(({ id }) => !before.some((bonus) => bonus.id === id));
        if (!added) return false;
        return { bonus: { amount: added.bonus_amount, currency: added.bonus_currency } };
      },
    };
  }

  private showErrorMessage(text: string): void {
    this.modalMessage.set(text);
    this.feedbackModal().show();
  }
}

/**
 * Looks only for a `bonus`, not at its amount or currency. A null body gives false instead of
 * throwing.
 */
const isApplied = (body: unknown): body is AppliedPromocode => !!(body as Partial<AppliedPromocode> | null)?.bonus;

/**
 * Calls a promo code invalid only if the server has refused it. After a lost connection, the player might otherwise
 * throw away a valid code.
 */
const messageOf = (result: Exclude<Result<unknown, UserApiError>, { state: 'done' }>): string =>
  result.state === 'refused' ? result.refusal.detail || WRONG_CODE : result.message;

import { Component, DestroyRef, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';
import { finalize } from 'rxjs';
import { SnackbarService } from '../../../core/messages/snackbar.service';
import { TapShieldService } from '../../../core/page/tap-shield.service';
import type { UserApiError } from '../../../records/session.model';
import { AuthorizationService } from '../../../session/authorization.service';
import { PlayerSession } from '../../../session/player-session';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { isRefusal } from '../payment-outcome';

const APPLIED = 'Bonus został dodany do Twojego konta';
const WRONG_CODE = 'Niepoprawny kod promocyjny';
const UNKNOWN = 'Nie wiemy, czy bonus został dodany. Zanim spróbujesz ponownie, sprawdź swoje bonusy.';

interface AppliedPromocode {
  bonus: { amount: number | string; currency: string };
}

/** Turns a voucher's code into a bonus. */
@Component({
  selector: 'promocode-page',
  imports: [ModalComponent, ReactiveFormsModule],
  templateUrl: './promocode-page.component.html',
  styleUrl: './promocode-page.component.css',
})
export class PromocodePageComponent {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly tapShield = inject(TapShieldService);
  private readonly snackbarService = inject(SnackbarService);
  private readonly session = inject(PlayerSession);
  private readonly destroyRef = inject(DestroyRef);
  private readonly feedbackModal = viewChild.required(ModalComponent);

  protected readonly promocodeForm = new FormGroup({ promocode: new FormControl('', { nonNullable: true }) });
  protected readonly appliedPromocode = signal<AppliedPromocode | undefined>(undefined);
  protected readonly appliedText = APPLIED;
  protected readonly modalMessage = signal(WRONG_CODE);
  protected readonly isSending = signal(false);

  constructor() {
    // A voucher is its owner's money, also when it could not be used yet.
    this.session.changed$.pipe(takeUntilDestroyed()).subscribe(() => {
      this.promocodeForm.reset();
      this.feedbackModal().hide();
      this.closeModal();
    });
  }

  protected onSubmit(): void {
    const { promocode } = this.promocodeForm.getRawValue();
    if (this.isSending()) return;
    if (!promocode) return this.showErrorMessage(WRONG_CODE);
    this.isSending.set(true);
    this.tapShield.raise();
    this.authorizationService
      .usePromocode<AppliedPromocode>(promocode)
      .pipe(
        this.session.forThisPlayer(),
        finalize(() => this.isSending.set(false)),
      )
      .subscribe({
        next: (answer) => {
          if (!answer?.bonus) return this.showErrorMessage(UNKNOWN);
          if (this.destroyRef.destroyed) return this.snackbarService.show({ content: APPLIED });
          this.appliedPromocode.set(answer);
          this.feedbackModal().show();
          this.promocodeForm.reset();
        },
        error: (error: unknown) => this.showErrorMessage(messageOf(error)),
      });
  }

  protected closeModal(): void {
    this.appliedPromocode.set(undefined);
  }

  private showErrorMessage(text: string): void {
    if (this.destroyRef.destroyed) return this.snackbarService.show({ content: text });
    this.modalMessage.set(text);
    this.feedbackModal().show();
  }
}

/** Only a refusal says something of the code: with a lost connection a good voucher would be thrown away. */
const messageOf = (error: unknown): string =>
  isRefusal(error) ? (error.error as UserApiError | null)?.detail || WRONG_CODE : UNKNOWN;

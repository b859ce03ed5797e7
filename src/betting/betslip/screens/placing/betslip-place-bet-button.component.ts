import { Component, computed, inject } from '@angular/core';
import { AuthorizationService } from '../../../../session/authorization.service';
import { Type } from '../../../../records/betslip.enums';
import { NavigationService } from '../../../../session/navigation/navigation.service';
import { PlaceBetService, type ShownBetslip } from '../../services/placing/place-bet.service';
import { TypeService } from '../../services/types/type.service';
import { UserService } from '../../services/user.service';
import { keepFocus } from './keep-focus';

/** The main button of the betslip: log in, place the bet, or accept new odds. */
@Component({
  selector: 'betslip-place-bet-button',
  host: { '(pointerdown)': 'touch()' },
  template: `
    @if (placeBetService.showConfirmOrCancelButtons()) {
      <button type="button" class="qv-btn" (click)="placeBetService.hideCancelOrConfirmButtons()">
        <span class="qv-cap">anuluj</span>
      </button>
      <button
        type="button"
        class="qv-btn qv-btn-main"
        [disabled]="!placeBetService.canBePlaced()"
        (click)="onClickConfirm($event)"
      >
        <span class="qv-cap">potwierdź</span>
      </button>
    } @else if (!userService.logged()) {
      <button type="button" class="qv-btn qv-btn-main" (click)="onClickLogIn()">
        <span class="qv-cap">zaloguj się</span>
      </button>
    } @else {
      <button
        type="button"
        class="qv-btn qv-btn-main"
        [disabled]="!placeBetService.canBePlaced() || placeBetService.isAnswerAwaited()"
        [attr.aria-busy]="placeBetService.showProcessingModal()"
        (click)="onClickPlaceBet($event)"
      >
        {{ isBonusBet() ? 'Bonusowy zakład' : 'Postaw zakład' }}
      </button>
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-auto-flow: column;
      grid-auto-columns: 1fr;
      gap: var(--qv-2);
    }
  `,
})
export class BetslipPlaceBetButtonComponent {
  protected readonly placeBetService = inject(PlaceBetService);
  protected readonly userService = inject(UserService);
  private readonly typeService = inject(TypeService);
  private readonly navigationService = inject(NavigationService);
  private readonly authorizationService = inject(AuthorizationService);

  /** The betslip as the player saw it when he touched the button. */
  private touched?: ShownBetslip;

  protected readonly isBonusBet = computed(
    () => this.userService.multiplier() > 1 && this.typeService.activeType() === Type.Combi,
  );

  constructor() {
    const { showConfirmOrCancelButtons, isAnswerAwaited } = this.placeBetService;
    keepFocus(() => [showConfirmOrCancelButtons(), this.userService.logged(), isAnswerAwaited()]);
  }

  protected touch(): void {
    this.touched = this.placeBetService.shown;
  }

  /**
   * Returns the betslip as the player saw it when he touched the button. Returns undefined if he used the keyboard or a
   * screen reader.
   */
  protected readBy({ detail }: MouseEvent): ShownBetslip | undefined {
    return detail ? this.touched : undefined;
  }

  onClickPlaceBet(press: MouseEvent): void {
    const read = this.readBy(press);
    if (this.authorizationService.isLoggedInAsMerchant()) this.placeBetService.placeBetWhenPaid(read);
    else this.placeBetService.placeBet(read);
  }

  onClickConfirm(press: MouseEvent): void {
    const read = this.readBy(press);
    if (!this.authorizationService.isLoggedInAsMerchant() || this.placeBetService.isSentBefore(read))
      return this.placeBetService.confirmNewRates(read);
    this.placeBetService.hideCancelOrConfirmButtons();
    this.onClickPlaceBet(press);
  }

  onClickLogIn(): void {
    void this.navigationService.navigateToLogin();
  }
}

import { Component, inject, output } from '@angular/core';
import { NavigationService } from '../../../../session/navigation/navigation.service';
import { BetslipService } from '../../services/bets/betslip.service';
import { BetslipSettingsService } from '../../services/money/betslip-settings.service';
import { UserService } from '../../services/user.service';

/** The buttons "pokaż limity" and "maks". They are hidden until the player enables them in the extra options. */
@Component({
  selector: 'betslip-actions-types-buttons',
  template: `
    @if (betslipService.showMobileExtraButtons()) {
      <button
        type="button"
        class="qv-btn qv-btn-sm"
        [class.is-highlited]="settingsService.showLimit()"
        [attr.aria-pressed]="settingsService.showLimit()"
        (click)="onShowLimits()"
      >
        <span class="qv-cap">pokaż limity</span>
      </button>
      <button type="button" class="qv-btn qv-btn-sm" (click)="onBetMax()"><span class="qv-cap">maks</span></button>
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-auto-flow: column;
      grid-auto-columns: 1fr;
      gap: var(--qv-2);
    }
    :host:empty {
      display: none;
    }
  `,
})
export class BetslipActionsTypesButtonsComponent {
  readonly betMax = output<void>();
  protected readonly betslipService = inject(BetslipService);
  protected readonly settingsService = inject(BetslipSettingsService);
  private readonly userService = inject(UserService);
  private readonly navigationService = inject(NavigationService);

  onShowLimits(): void {
    if (this.checkIfLoggedIn()) this.settingsService.toggleShowLimit();
  }

  onBetMax(): void {
    if (this.checkIfLoggedIn()) this.betMax.emit();
  }

  /** Stake limits depend on the player, so guests have to log in first. */
  private checkIfLoggedIn(): boolean {
    const isLoggedIn = this.userService.logged();
    if (!isLoggedIn && this.navigationService.checkIfShowLoginModal()) void this.navigationService.navigateToLogin();
    return isLoggedIn;
  }
}

/*
 * Renders a line with the clock, the date, the length of the session and the sum of the bets. The
 * values come as streams from the session timer and are turned into signals, from which the texts
 * are computed. The login state drives both the timer and the line's visibility.
 */
import { formatNumber } from '@angular/common';
import { Component, DestroyRef, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { config } from '../../environments/config';
import { ToggleService } from '../../betting/betslip/toggle.service';
import { AuthorizationService } from '../../session/authorization.service';
import { SessionTimerService } from '../../account/session-timer/session-timer.service';
import { MobileGuardService } from '../../core/device/mobile-guard.service';

/**
 * Shows how long the player has been logged in and how much he has bet in that time. Responsible gaming requires this.
 */
@Component({
  selector: 'user-activity-control',
  template: `
    @if (isShown()) {
      <p class="qv-session">
        <b>{{ clock() }}</b>&nbsp;{{ date() }}<br />
        Jesteś zalogowany przez&nbsp;<b>{{ sessionTime() }}</b
        >, suma zakładów: <b>{{ betsBalance() }}</b>
      </p>
    }
  `,
})
export class UserActivityControlComponent {
  private readonly timer = inject(SessionTimerService);
  private readonly toggleService = inject(ToggleService);
  private readonly isMobile = inject(MobileGuardService).isMobile;
  private readonly isLoggedIn = signal(false);
  /**
   * On mobile devices the line gives way while the betslip is active.
   */
  protected readonly isShown = computed(
    () => this.isLoggedIn() && !(this.isMobile && this.toggleService.betslipActive),
  );

  /**
   * With `requireSync`, the stream must emit as soon as it is subscribed to, or `toSignal()`
   * throws. In return, the computed texts needn't handle `undefined`.
   */
  private readonly currentTime = toSignal(this.timer.currentTimeTick$, { requireSync: true });
  private readonly sessionTick = toSignal(this.timer.sessionTimeTick$, { requireSync: true });
  private readonly money = toSignal(this.timer.sessionBetsBalance$, { requireSync: true });
  protected readonly date = toSignal(this.timer.currentDate$);
  /**
   * For example, 9, 5 and 7 become "09:05:07".
   */
  protected readonly clock = computed(() => {
    const { hours, minutes, seconds } = this.currentTime();
    return [hours, minutes, seconds].map(twoDigits).join(':');
  });
  protected readonly sessionTime = computed(() => {
    const { hours, minutes } = this.sessionTick();
    return `${twoDigits(hours)} h : ${twoDigits(minutes)} m`;
  });
  /**
   * The format '1.2-2' gives at least one digit before the decimal separator and exactly two after
   * it.
   */
  protected readonly betsBalance = computed(
    () => `${formatNumber(this.money().betsBalance, config.locale, '1.2-2')} ${this.money().currency}`,
  );

  constructor() {
    inject(AuthorizationService)
      .isLoggedIn.pipe(takeUntilDestroyed())
      .subscribe((isLoggedIn) => {
        this.isLoggedIn.set(!!isLoggedIn);
        if (isLoggedIn) this.timer.start();
        else this.timer.stop();
      });
    // `takeUntilDestroyed()` only ends the subscription and doesn't report a logout, so the timer
    // has to be stopped separately.
    inject(DestroyRef).onDestroy(() => this.timer.stop());
  }
}

/**
 * Pads but never cuts: 7 becomes "07", while 123 stays as it is.
 */
const twoDigits = (value: number): string => String(value).padStart(2, '0');

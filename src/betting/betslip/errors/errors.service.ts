import { Service, signal } from '@angular/core';
import { Subject } from 'rxjs';
import { eError } from '../../../records/betslip.enums';

interface BetslipError {
  readonly id: eError;
  /**
   * True if the banner is a reaction to something that the player has done. Despite the name, he can't close the
   * banner.
   */
  readonly closeable: boolean;
  readonly visible: boolean;
}

/** Milliseconds until banners with `autoHide` disappear and conflicting bets are no longer highlighted. */
export const ERROR_TIME = 10_000;

const CLOSEABLE: ReadonlySet<eError> = new Set([
  eError.Conflict,
  eError.LiveBetsSystem,
  eError.MaximumSelectionsNumber,
  eError.MinimumSelectionsNumber,
  eError.RatesChanged,
]);

/** Shows and hides the betslip's banners. */
@Service()
export class ErrorsService {
  private readonly table = signal<readonly BetslipError[]>(
    Object.values(eError).map((id) => ({ id, closeable: CLOSEABLE.has(id), visible: false })),
  );
  private readonly activeTimers = new Map<eError, ReturnType<typeof setTimeout>>();

  /** All banners, including hidden ones. The index of a banner is its `eError` value. */
  readonly errors = this.table.asReadonly();
  /** Emits after every call that shows or hides a banner, even if nothing has changed. */
  readonly errorsChanged = new Subject<readonly BetslipError[]>();
  /** Emits whenever `showError` is called, even if the banner is already visible. */
  readonly errorInvoked = new Subject<BetslipError>();

  getErrors(): readonly BetslipError[] {
    return this.errors();
  }

  getError(id: eError): BetslipError {
    return this.errors()[id] as BetslipError;
  }

  isErrorCloseable(id: eError): boolean {
    return this.getError(id).closeable;
  }

  setVisibilityById(id: eError, visible: boolean): void {
    if (this.getError(id).visible !== visible)
      this.table.update((errors) => errors.map((error) => (error.id === id ? { ...error, visible } : error)));
    this.errorsChanged.next(this.errors());
  }

  showError(id: eError, autoHide = false): void {
    this.setVisibilityById(id, true);
    if (autoHide) {
      this.clearTimeoutForError(id);
      this.activeTimers.set(
        id,
        setTimeout(() => this.hideErrorImmediately(id), ERROR_TIME),
      );
    }
    this.errorInvoked.next(this.getError(id));
  }

  /** Doesn't hide banners that were shown with `autoHide`. They disappear after `ERROR_TIME`. */
  hideError(id: eError): void {
    if (!this.activeTimers.has(id)) this.setVisibilityById(id, false);
  }

  hideErrorImmediately(id: eError): void {
    this.clearTimeoutForError(id);
    this.setVisibilityById(id, false);
  }

  clearTimeoutForError(id: eError): void {
    clearTimeout(this.activeTimers.get(id));
    this.activeTimers.delete(id);
  }

  hideAllErrors(): void {
    for (const { id } of this.errors()) this.hideError(id);
  }
}

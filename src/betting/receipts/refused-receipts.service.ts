import { Service, inject } from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import { filter, firstValueFrom, merge, startWith } from 'rxjs';
import { DialogOutletService } from '../../core/dialogs/dialog-outlet.service';
import { CommonModalService } from '../../core/messages/common-modal.service';
import { SnackbarService } from '../../core/messages/snackbar.service';
import { ModalService } from '../../ui/dialogs/modal.service';

/** Offers to print refused receipts again: one dialog for all of them, once no other dialog is open. */
@Service()
export class RefusedReceiptsService {
  private readonly commonModalService = inject(CommonModalService);
  private readonly dialogs = inject(DialogOutletService);
  private readonly router = inject(Router);
  private readonly snackbarService = inject(SnackbarService);
  private readonly isAnyFrameOpen = inject(ModalService).isAnyOpen;
  private readonly dialogChanges = toObservable(this.isAnyFrameOpen);

  private isOffering = false;
  private waitingReason = '';

  /**
   * Asks whether to print refused receipts again. The dialog may have to wait for others to close: `isWanted` returns
   * whether any receipt is still refused by then.
   */
  async offer(reason: string, isWanted: () => boolean, printAgain: () => void): Promise<void> {
    if (this.isOffering || this.isDialogOpen) this.snackbarService.show({ content: reason });
    this.waitingReason = reason;
    if (this.isOffering) return;
    this.isOffering = true;
    while (this.waitingReason) {
      await this.untilNoDialog();
      const title = 'Drukarka nie przyjęła wydruku';
      const message = `${this.waitingReason}. Potwierdź, aby wydrukować ponownie.`;
      this.waitingReason = '';
      if (isWanted()) this.commonModalService.confirm({ title, message, callback: printAgain });
      await this.untilNoDialog();
    }
    this.isOffering = false;
  }

  private untilNoDialog(): Promise<unknown> {
    const navigations = this.router.events.pipe(filter((event) => event instanceof NavigationEnd));
    return firstValueFrom(
      merge(navigations, this.dialogChanges).pipe(
        startWith(undefined),
        filter(() => !this.isDialogOpen),
      ),
    );
  }

  /** Some dialogs have a route. Others, such as a placed coupon's, open over the page without one. */
  private get isDialogOpen(): boolean {
    return !!this.dialogs.current || this.isAnyFrameOpen();
  }
}

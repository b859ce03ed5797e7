import { Service, inject } from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import { filter, firstValueFrom, merge, startWith } from 'rxjs';
import { DialogOutletService } from '../../core/dialogs/dialog-outlet.service';
import { CommonModalService } from '../../core/messages/common-modal.service';
import { SnackbarService } from '../../core/messages/snackbar.service';
import { ModalService } from '../../ui/dialogs/modal.service';

/** If the printer has refused receipts, asks in a single dialog whether to print them all again. */
@Service()
export class RefusedReceiptsService {
  private readonly commonModalService = inject(CommonModalService);
  private readonly dialogs = inject(DialogOutletService);
  private readonly router = inject(Router);
  private readonly snackbarService = inject(SnackbarService);
  private readonly isAnyDialogOpen = inject(ModalService).isAnyOpen;
  private readonly dialogChanges = toObservable(this.isAnyDialogOpen);

  private isOffering = false;
  private waitingReason = '';

  /**
   * Asks whether to print the refused receipts again, as soon as no other dialog is open. Doesn't ask if `isWanted`
   * returns false by then.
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

  /**
   * `dialogs.current` knows only dialogs that have a route. `isAnyDialogOpen` also finds the others, such as the
   * summary of a placed coupon.
   */
  private get isDialogOpen(): boolean {
    return !!this.dialogs.current || this.isAnyDialogOpen();
  }
}

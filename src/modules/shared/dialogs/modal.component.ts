/*
 * Lays projected header and content into a sheet with a close button. Closing tells the parent
 * first and then asks the outlet to drop the dialog.
 */
import { Component, inject, input, output, signal } from '@angular/core';
import { DialogOutletService } from '../../core/dialogs/dialog-outlet.service';

/** The frame that every dialog wraps its content in. */
@Component({
  selector: 'app-modal',
  template: `
    <div class="modal qv-sheet-layer is-visible">
      <section class="qv-sheet" role="dialog" aria-modal="true">
        <header class="qv-sheet-head">
          <ng-content select=".modal-header" />
          <button type="button" aria-label="Zamknij" (click)="close()">
            <img class="qv-ico" src="img/icons/close-white.svg" alt="" />
          </button>
        </header>
        <ng-content select=".modal-context" />
      </section>
    </div>
  `,
})
export class ModalComponent {
  private readonly dialogs = inject(DialogOutletService);
  /**
   * Read once, when the frame is created, so that `close` still names this dialog if `current` has
   * changed since.
   */
  private readonly route = this.dialogs.current;
  readonly isClosable = input(true);
  readonly cssClasses = input('');
  readonly closeEvent = output<void>();
  protected readonly visible = signal(false);

  close(): Promise<boolean> {
    this.closeEvent.emit();
    void this.dialogs.close(this.route);
    // Resolves at once, without waiting for the outlet.
    return Promise.resolve(false);
  }
}

import { Component, input, output, signal, viewChild } from '@angular/core';
import { ModalComponent } from '../../ui/dialogs/modal.component';
import { FAILED_CONTACT_SUPPORT } from '../../ui/forms/server-messages';

/** An error message over another dialog. Closing it returns to that dialog. */
@Component({
  selector: 'failure-dialog',
  imports: [ModalComponent],
  template: `
    <app-modal
      cssClasses="modal-error"
      [autoOpen]="false"
      [isClosable]="false"
      [navigateAfterClose]="false"
      (backPressed)="onClose()"
    >
      <span class="modal-header">{{ heading() }}</span>
      <div class="modal-context">
        <p role="alert">{{ message() }}</p>
        <button type="button" class="qv-btn qv-btn-main" (click)="onClose()">Zamknij</button>
      </div>
    </app-modal>
  `,
  styles: `
    :host {
      display: contents;
    }
    .modal-context {
      display: grid;
      gap: var(--qv-4);
    }
  `,
})
export class FailureDialogComponent {
  readonly heading = input('Błąd');
  readonly closed = output<void>();
  protected readonly message = signal('');
  private readonly modal = viewChild.required(ModalComponent);

  /** Shows `message`, or a general error message if the server has sent none. */
  open(message?: string): void {
    this.message.set(message || FAILED_CONTACT_SUPPORT);
    this.modal().show();
  }

  protected onClose(): void {
    this.modal().hide();
    this.closed.emit();
  }
}

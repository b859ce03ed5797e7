import { Component, output, signal, viewChild } from '@angular/core';
import { ModalComponent } from '../../ui/dialogs/modal.component';

export const REGISTRATION_FAILED =
  'Operacja nie powiodła się, proszę spróbować później lub skontaktować się z Biurem Obsługi Klienta.';

/** Tells over the registration why it can't go on, in the server's words if it has any. */
@Component({
  selector: 'registration-error',
  imports: [ModalComponent],
  template: `
    <app-modal
      cssClasses="modal-error"
      [autoOpen]="false"
      [isClosable]="false"
      [navigateAfterClose]="false"
      (backPressed)="onClose()"
    >
      <span class="modal-header">Błąd przy rejestracji</span>
      <div class="modal-context">
        <p role="alert">{{ message() }}</p>
        <button type="button" class="qv-btn qv-btn-main" (click)="onClose()">
          <span class="qv-cap">zamknij</span>
        </button>
      </div>
    </app-modal>
  `,
  styleUrl: './registration-dialog.css',
})
export class RegistrationErrorComponent {
  readonly closed = output<void>();
  protected readonly message = signal('');
  private readonly modal = viewChild.required(ModalComponent);

  open(message = ''): void {
    this.message.set(message || REGISTRATION_FAILED);
    this.modal().show();
  }

  protected onClose(): void {
    this.modal().hide();
    this.closed.emit();
  }
}

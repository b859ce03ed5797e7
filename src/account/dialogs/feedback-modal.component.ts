import { Component, input, signal, viewChild } from '@angular/core';
import { ModalComponent } from '../../ui/dialogs/modal.component';

interface Feedback {
  isError?: boolean;
  /** The dialog's heading. By default it is "Błąd" for an error and empty for a success. */
  title?: string;
  lines: readonly string[];
}

/** Shows whether the server has accepted what the player changed or sent on a settings page. */
@Component({
  selector: 'feedback-modal',
  imports: [ModalComponent],
  template: `
    <app-modal
      #modal
      [autoOpen]="false"
      [navigateAfterClose]="false"
      [cssClasses]="feedback().isError ? 'modal-error' : 'modal-success'"
    >
      <span class="modal-header">{{ feedback().title ?? (feedback().isError ? 'Błąd' : '') }}</span>
      <div class="modal-context">
        @for (line of feedback().lines; track line) {
          <p [attr.role]="feedback().isError ? 'alert' : 'status'">{{ line }}</p>
        }
        @if (hasButton()) {
          <button type="button" class="qv-btn qv-btn-main" (click)="modal.close()">Zamknij</button>
        }
      </div>
    </app-modal>
  `,
  styleUrl: './question.css',
})
export class FeedbackModalComponent {
  /** Whether the dialog has a "Zamknij" button below its text. */
  readonly hasButton = input(true);
  protected readonly feedback = signal<Feedback>({ lines: [] });
  private readonly modal = viewChild.required<ModalComponent>('modal');

  show(feedback: Feedback): void {
    this.feedback.set(feedback);
    this.modal().show();
  }
}

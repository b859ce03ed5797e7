import { Component, input, output } from '@angular/core';
import type { PaymentFieldChoice } from '../../records/payments.model';
import { ModalComponent } from '../../ui/dialogs/modal.component';

type Choice = Pick<PaymentFieldChoice, 'value' | 'display_name'>;

/** Shows what is chosen and opens a dialog with all there is to choose from. */
@Component({
  selector: 'payment-choice',
  imports: [ModalComponent],
  template: `
    <button type="button" class="qv-input" aria-haspopup="dialog" [attr.aria-label]="name()" (click)="modal.show()">
      <span>{{ chosen() }}</span>
      <img class="qv-ico qv-ico-sm" src="img/icons/arrow-down-grey.png" alt="" />
    </button>
    <app-modal #modal cssClasses="modal-select" [autoOpen]="false" [navigateAfterClose]="false">
      <span class="modal-header">{{ title() }}</span>
      <div class="modal-context">
        @if (extra(); as extra) {
          <button type="button" class="qv-btn" (click)="modal.hide(); picked.emit(undefined)">{{ extra }}</button>
        }
        @for (choice of choices(); track choice.value) {
          <button
            type="button"
            class="qv-btn"
            [class.is-highlited]="choice.display_name === chosen()"
            (click)="modal.hide(); picked.emit(choice)"
          >
            {{ choice.display_name }}
          </button>
        }
      </div>
    </app-modal>
  `,
  styles: `
    .qv-input {
      display: flex;
      align-items: center;
      justify-content: space-between;
      gap: var(--qv-2);
      text-align: left;
    }
    .modal-context {
      display: grid;
      gap: var(--qv-2);
    }
  `,
})
export class PaymentChoiceComponent<T extends Choice> {
  readonly title = input.required<string>();
  /** The field's caption. */
  readonly label = input.required<string>();
  readonly choices = input<readonly T[]>([]);
  readonly chosen = input<string>();
  /** An entry before the others that stands for none of them. */
  readonly extra = input<string>();
  readonly picked = output<T | undefined>();

  protected readonly name = () => `${this.label()}: ${this.chosen() ?? ''}`;
}

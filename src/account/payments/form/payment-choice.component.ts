import { Component, computed, input, output } from '@angular/core';
import type { PaymentFieldChoice } from '../../../records/payments.model';
import { ModalComponent } from '../../../ui/dialogs/modal.component';

/** Texts of the dialog in which the player chooses a field's value. */
export interface Chooser {
  title: string;
  /**
   * `entry` is an extra line above the choices, such as "add a new card". `shown` is the field's text after the player
   * has chosen that line.
   */
  extra?: { entry: string; shown: string };
}

export const CARD_CHOOSER = {
  title: 'Wybierz karte',
  extra: { entry: 'Dodaj nową kartę kredytową', shown: 'Add a new credit card' },
} satisfies Chooser;

/** A field that shows the chosen value. A tap opens a dialog with all choices. */
@Component({
  selector: 'payment-choice',
  imports: [ModalComponent],
  template: `
    <button
      type="button"
      class="qv-input"
      aria-haspopup="dialog"
      [id]="inputId()"
      [attr.aria-label]="name()"
      (click)="modal.show()"
    >
      <span>{{ text() }}</span>
      <img class="qv-ico qv-ico-sm" src="img/icons/arrow-down-grey.png" alt="" />
    </button>
    <app-modal #modal cssClasses="modal-select" [autoOpen]="false" [navigateAfterClose]="false">
      <span class="modal-header">{{ chooser().title }}</span>
      <div class="modal-context">
        @if (chooser().extra; as extra) {
          <button type="button" class="qv-btn" (click)="modal.hide(); picked.emit(null)">{{ extra.entry }}</button>
        }
        @for (choice of choices(); track choice.value) {
          <button
            type="button"
            class="qv-btn"
            [class.is-highlited]="choice.value === chosen()?.value"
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
export class PaymentChoiceComponent {
  readonly chooser = input.required<Chooser>();
  /** Id of the button that opens the dialog, for the field's label. */
  readonly inputId = input.required<string>();
  readonly label = input.required<string>();
  readonly choices = input<readonly PaymentFieldChoice[]>([]);
  /** The selected choice. Null means that the player wants to add a new card or account. */
  readonly chosen = input<PaymentFieldChoice | null>();
  readonly picked = output<PaymentFieldChoice | null>();

  protected readonly text = computed(() => {
    const choice = this.chosen();
    return choice === null ? this.chooser().extra?.shown : choice?.display_name;
  });
  protected readonly name = () => `${this.label()}: ${this.text() ?? ''}`;
}

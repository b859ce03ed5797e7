/*
 * Shows one button for each market option and reports the tapped one to the list's `MarketChoice`.
 * The dialog keeps no selection of its own: the highlighted button follows the choice's signals.
 * When the modal reports that it is no longer visible, the dialog calls the function in `closed`,
 * with which the opener removes it.
 */
import { Component, input, viewChild } from '@angular/core';
import { ModalComponent } from '../../ui/dialogs/modal.component';
import type { MarketChoice } from './market-select.service';

/** Dialog for choosing the market whose odds a list of matches shows. */
@Component({
  selector: 'market-options-dialog',
  imports: [ModalComponent],
  template: `
    <app-modal [navigateAfterClose]="false" (visibleChange)="$event || closed()()">
      <span class="modal-header">Typ zakładu</span>
      <div class="modal-context qv-options-grid">
        @for (option of choice().options(); track option.primaryColumn) {
          <button
            type="button"
            class="qv-btn"
            [class.is-highlited]="option.primaryColumn === choice().selectedValue()"
            [attr.aria-pressed]="option.primaryColumn === choice().selectedValue()"
            (click)="onSelect(option.primaryColumn)"
          >
            {{ option.name }}
          </button>
        }
      </div>
    </app-modal>
  `,
  // `position: absolute` keeps the dialog's element from adding a gap to the list's heading.
  styles: `
    :host {
      position: absolute;
    }
  `,
})
export class MarketOptionsDialogComponent {
  readonly choice = input.required<MarketChoice>();
  /**
   * A function passed as an input, not an output, so the opener can hand it over in the same
   * object as `choice`. The template therefore needs two calls: one reads the signal, the other
   * runs the function.
   */
  readonly closed = input.required<() => void>();
  private readonly modal = viewChild.required(ModalComponent);

  protected onSelect(primaryColumn: number): void {
    // Tapping the option that is already selected also goes through here, so it is stored as the
    // player's choice and the dialog closes.
    this.choice().onChange(primaryColumn);
    this.modal().hide();
  }
}

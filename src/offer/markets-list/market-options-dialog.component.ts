import { Component, input, viewChild } from '@angular/core';
import { ModalComponent } from '../../ui/dialogs/modal.component';
import type { MarketChoice } from './market-select.service';

/** Offers the other market columns of a list of matches. */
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
  // The dialog's element is inside the list's heading. Without this position it would add a gap there.
  styles: `
    :host {
      position: absolute;
    }
  `,
})
export class MarketOptionsDialogComponent {
  readonly choice = input.required<MarketChoice>();
  readonly closed = input.required<() => void>();
  private readonly modal = viewChild.required(ModalComponent);

  protected onSelect(primaryColumn: number): void {
    this.choice().onChange(primaryColumn);
    this.modal().hide();
  }
}

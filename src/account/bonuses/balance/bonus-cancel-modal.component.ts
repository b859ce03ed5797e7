import { DecimalPipe, UpperCasePipe } from '@angular/common';
import { Component, input, signal, viewChild } from '@angular/core';
import { ModalComponent } from '../../../ui/dialogs/modal.component';

export const BonusType = { queue: 0, active: 2 } as const;
export type BonusType = (typeof BonusType)[keyof typeof BonusType];

interface BonusToCancel {
  real: number;
  bonus: number;
  currency: string;
  /** Called when the player has confirmed that the bonus is to be cancelled. */
  accept: () => void;
}

/** Asks the player to confirm that a bonus is to be cancelled, and shows how much money he would lose. */
@Component({
  selector: 'bonus-cancel-modal',
  imports: [DecimalPipe, ModalComponent, UpperCasePipe],
  templateUrl: './bonus-cancel-modal.component.html',
  styleUrl: '../../dialogs/question.css',
})
export class BonusCancelModalComponent {
  readonly type = input.required<BonusType>();
  protected readonly types = BonusType;
  protected readonly asked = signal<BonusToCancel | undefined>(undefined);
  protected readonly modal = viewChild.required<ModalComponent>('modal');

  confirm(bonus: BonusToCancel): void {
    this.asked.set(bonus);
    this.modal().show();
  }

  protected accept(): void {
    void this.modal().close();
    this.asked()?.accept();
  }
}

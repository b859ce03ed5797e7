import { Component, inject } from '@angular/core';
import { CommonModalService } from '../../../../core/messages/common-modal.service';
import { BetsService } from '../../services/bets/bets.service';

@Component({
  selector: 'clear-bets',
  template: `
    <button type="button" class="qv-tool sb-bin" aria-label="Wyczyść kupon" (click)="clearBets()">
      <img class="qv-ico" src="img/icons/bin.svg" alt="" />
    </button>
  `,
})
export class ClearBetsButtonComponent {
  private readonly commonModalService = inject(CommonModalService);
  private readonly betsService = inject(BetsService);

  clearBets(): void {
    this.commonModalService.confirm({
      message: 'Czy na pewno chcesz wyczyścić kupon',
      callback: () => this.betsService.clearBets(),
    });
  }
}

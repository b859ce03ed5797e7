import { Component, inject } from '@angular/core';
import { MatRadioButton, MatRadioGroup } from '@angular/material/radio';
import { BonusService } from './bonus.service';

/** Switches the player's win multiplier on and off. */
@Component({
  selector: 'bonus',
  imports: [MatRadioButton, MatRadioGroup],
  template: `
    @if (bonusService.bonus(); as bonus) {
      <h3>Bonus</h3>
      <mat-radio-group aria-label="Bonus" [value]="bonusService.isActive()" (change)="choose($event.value)">
        <mat-radio-button [value]="true">Mnożnik wygranej (x{{ bonus.bonusWinMultiplier }})</mat-radio-button>
        <mat-radio-button [value]="false"><span class="qv-cap">bonus nieaktywny</span></mat-radio-button>
      </mat-radio-group>
    }
  `,
  styles: `
    h3 {
      margin: var(--qv-2) 0 0;
      font-size: var(--qv-text-md);
      font-weight: var(--qv-bold);
    }
    mat-radio-group {
      display: grid;
    }
  `,
})
export class BonusComponent {
  protected readonly bonusService = inject(BonusService);

  choose(isActive: boolean): void {
    if (isActive !== this.bonusService.isActive()) this.bonusService.toggle();
  }
}

import { Component, inject, linkedSignal, viewChild } from '@angular/core';
import { MatOption, MatSelect } from '@angular/material/select';
import { LocalStorageNamespace, LocalStorageService } from '../../../../core/device/local-storage.service';
import { RateService } from '../../../../offer/odds/rate.service';
import { ModalComponent } from '../../../../ui/dialogs/modal.component';
import { oddsChangeState } from '../../../../records/betslip.enums';
import { UserService } from '../../services/user.service';

const POLICIES = [
  { id: oddsChangeState.None, text: 'Nie akceptuj zmian kursów' },
  { id: oddsChangeState.AcceptAny, text: 'Akceptuj każdą zmianę kursów' },
  { id: oddsChangeState.AcceptHigher, text: 'Akceptuj wyższy kurs' },
] as const;

/** Dialog in which the player chooses which changes of odds he accepts. */
@Component({
  selector: 'betslip-settings',
  imports: [MatOption, MatSelect, ModalComponent],
  template: `
    <app-modal>
      <span class="modal-header">Ustawienia</span>
      <div class="modal-context">
        <div class="qv-field">
          <span id="odds-changes">Akceptuj zmiany kursów</span>
          <mat-select
            aria-labelledby="odds-changes"
            [value]="oddsChangeState()"
            (selectionChange)="oddsChangeState.set($event.value)"
          >
            @for (policy of policies; track policy.id) {
              <mat-option [value]="policy.id">{{ policy.text }}</mat-option>
            }
          </mat-select>
        </div>
        <button type="button" class="qv-btn qv-btn-main" (click)="onClick()"><span class="qv-cap">zapisz</span></button>
      </div>
    </app-modal>
  `,
  styles: `
    .modal-context {
      display: grid;
      gap: var(--qv-4);
    }
  `,
})
export class BetslipSettingsComponent {
  private readonly userService = inject(UserService);
  private readonly rateService = inject(RateService);
  private readonly store = inject(LocalStorageService);
  private readonly modal = viewChild.required(ModalComponent);
  protected readonly policies = POLICIES;
  protected readonly oddsChangeState = linkedSignal(() => this.userService.oddsChange());

  onClick(): void {
    this.save();
    void this.modal().close();
  }

  save(): void {
    void this.userService.saveOddsBetslipBehavior(this.oddsChangeState());
    // Stores the current odds format as the player's own choice. The server's default no longer applies to him.
    this.store.setValue(LocalStorageNamespace.BETSLIP_SETTINGS, 'rateFormatState', this.rateService.type.value);
  }
}

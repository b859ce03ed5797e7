import { Component, computed, inject, output, signal, viewChild } from '@angular/core';
import { RegistrationStatus } from '../../records/account.enums';
import type { RegistrationOptions } from '../../records/registration.model';
import { NavigationService } from '../../session/navigation/navigation.service';
import { ModalComponent } from '../../ui/dialogs/modal.component';
import { OwnRegistration } from './own-registration.service';
import { shopDevice } from './shop-device';

/**
 * Asks whether to continue an earlier registration that the server still has. It may be somebody else's, so only the
 * end of the telephone number is shown.
 */
@Component({
  selector: 'waiting-registration',
  imports: [ModalComponent],
  template: `
    <app-modal cssClasses="sb-register" [autoOpen]="false">
      <span class="modal-header">Niedokończona rejestracja</span>
      <div class="modal-context">
        <p>
          Na tym urządzeniu zaczęto już zakładać konto.
          @switch (options().status) {
            @case (steps.smsVerification) {
              Czeka ono na kod z SMS-a{{ phoneEnd() && ', wysłanego na numer z końcówką ' + phoneEnd() }}.
            }
            @case (steps.openMail) {
              Czeka ono na kliknięcie linku w e-mailu.
            }
            @default {
              Aby je dokończyć, zaloguj się loginem i hasłem, które zostały wtedy podane.
            }
          }
        </p>
        <p>Jeśli to nie Twoja rejestracja albo jest w niej błąd, zacznij nową.</p>
        <button type="button" class="qv-btn qv-btn-main" (click)="onBegin()">Nowa rejestracja</button>
        <button type="button" class="qv-btn" (click)="onFinish()">
          {{ options().status === steps.openPersonal ? 'Zaloguj się' : 'Dokończ rozpoczętą' }}
        </button>
      </div>
    </app-modal>
  `,
  styleUrl: './registration-dialog.css',
})
export class WaitingRegistrationComponent {
  private readonly navigationService = inject(NavigationService);
  private readonly registration = inject(OwnRegistration);
  private readonly isShopDevice = shopDevice();
  private readonly modal = viewChild.required(ModalComponent);

  readonly begun = output<void>();
  /** Emits the next step of the registration when the player wants to continue. */
  readonly continued = output<RegistrationStatus>();

  protected readonly steps = RegistrationStatus;
  protected readonly options = signal<Partial<RegistrationOptions>>({});
  protected readonly phoneEnd = computed(() => lastDigits(this.options().user?.telephone));
  readonly isVisible = () => this.modal().visible();

  /**
   * Asks whether to continue an unfinished registration. If there is none, or on a shop device, a new registration
   * starts at once.
   */
  ask(options: Partial<RegistrationOptions>): void {
    const isWaiting = options.status && options.status !== RegistrationStatus.openBasic;
    if (!isWaiting || this.isShopDevice()) return this.begun.emit();
    this.options.set(options);
    this.modal().show();
  }

  protected onBegin(): void {
    this.modal().hide();
    if (this.registration.begin()) this.begun.emit();
  }

  protected onFinish(): void {
    const { status } = this.options();
    // Only the owner of the account may add the personal data, so he has to log in first.
    if (status === RegistrationStatus.openPersonal) return void this.navigationService.navigateToLogin();
    this.modal().hide();
    if (this.registration.goOn(this.options())) this.continued.emit(status!);
  }
}

/** The last three digits of a telephone number. Only these are shown to somebody who may not be its owner. */
export const lastDigits = (phone = ''): string => phone.replace(/\D/g, '').slice(-3);

import { Component, computed, inject, output, signal, viewChild } from '@angular/core';
import { RegistrationStatus } from '../../records/account.enums';
import type { RegistrationOptions } from '../../records/registration.model';
import { NavigationService } from '../../session/navigation/navigation.service';
import { ModalComponent } from '../../ui/dialogs/modal.component';
import { OwnRegistration } from './own-registration.service';
import { shopDevice } from './shop-device';

/**
 * Asks whether to finish a registration that the server still has from an earlier dialog. Somebody else may have left
 * it on the device, so no more of him is shown than the end of his telephone number, and the registration continues
 * only if the player asks for that.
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
  /** The player wants to finish the registration that was found. Emits the step that it waits for. */
  readonly continued = output<RegistrationStatus>();

  protected readonly steps = RegistrationStatus;
  protected readonly options = signal<Partial<RegistrationOptions>>({});
  protected readonly phoneEnd = computed(() => lastDigits(this.options().user?.telephone));
  readonly isVisible = () => this.modal().visible();

  /**
   * Asks whether to finish an unfinished registration. If there is none, or on a shop's device, a new form opens at
   * once.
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
    // Whoever fills in the missing personal data owns the account, so he first has to log in with its password.
    if (status === RegistrationStatus.openPersonal) return void this.navigationService.navigateToLogin();
    this.modal().hide();
    if (this.registration.goOn(this.options())) this.continued.emit(status!);
  }
}

/** As much of a telephone number as strangers may see. */
export const lastDigits = (phone = ''): string => phone.replace(/\D/g, '').slice(-3);

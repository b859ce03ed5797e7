import { Component, ElementRef, Injector, afterNextRender, effect, inject } from '@angular/core';
import { showBeginning, showFirstError } from '../../../ui/forms/first-error';
import { FormAlertComponent } from '../../../ui/forms/form-alert.component';
import { RegistrationFiveStepsInputsAdditionalComponent } from './inputs/registration-five-steps-inputs-additional.component';
import { RegistrationFiveStepsInputsAddressComponent } from './inputs/registration-five-steps-inputs-address.component';
import { RegistrationFiveStepsInputsBasicComponent } from './inputs/registration-five-steps-inputs-basic.component';
import { RegistrationFiveStepsInputsDocumentsComponent } from './inputs/registration-five-steps-inputs-documents.component';
import { RegistrationFiveStepsInputsLoginComponent } from './inputs/registration-five-steps-inputs-login.component';
import { RegistrationFiveStepsService, registrationFiveStepsTabs } from './registration-five-steps.service';

/**
 * The five tabs of a registration. All of them stay rendered while the dialog is open, so that they keep what was
 * typed.
 */
@Component({
  selector: 'registration-five-steps-inputs',
  imports: [
    FormAlertComponent,
    RegistrationFiveStepsInputsAdditionalComponent,
    RegistrationFiveStepsInputsAddressComponent,
    RegistrationFiveStepsInputsBasicComponent,
    RegistrationFiveStepsInputsDocumentsComponent,
    RegistrationFiveStepsInputsLoginComponent,
  ],
  template: `
    @let current = state.currentTab();
    <registration-five-steps-inputs-basic [hidden]="current !== tabs.Basic" />
    <registration-five-steps-inputs-address [hidden]="current !== tabs.Address" />
    <registration-five-steps-inputs-documents [hidden]="current !== tabs.Documents" />
    <registration-five-steps-inputs-additional [hidden]="current !== tabs.Additional" />
    <registration-five-steps-inputs-login [hidden]="current !== tabs.Login" />
    @if (state.showAlert()) {
      <form-alert />
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--qv-4);
    }
    :host:focus {
      outline: none;
    }
  `,
  host: { tabindex: '-1' },
})
export class RegistrationFiveStepsInputsComponent {
  protected readonly state = inject(RegistrationFiveStepsService);
  protected readonly tabs = registrationFiveStepsTabs;

  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const injector = inject(Injector);
    let before = this.state.currentTab();
    effect(() => {
      const current = this.state.currentTab();
      if (this.state.showAlert()) afterNextRender(() => showFirstError(element), { injector });
      else if (current !== before) afterNextRender(() => showBeginning(element), { injector });
      before = current;
    });
  }
}

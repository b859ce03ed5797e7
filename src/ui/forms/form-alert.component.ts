import { Component } from '@angular/core';

/** Tells the player that the form has empty fields. Stays at the bottom of the screen while the form scrolls. */
@Component({
  selector: 'form-alert',
  host: { class: 'qv-alertbar', role: 'alert' },
  template: `Pola muszą być uzupełnione <img class="qv-ico qv-ico-sm" src="img/icons/alert-white.svg" alt="alert" />`,
  styles: `
    :host {
      position: sticky;
      bottom: calc(var(--qv-5) * -1);
      height: auto;
      min-height: 2.5rem;
      margin: 0 calc(var(--qv-4) * -1) calc(var(--qv-5) * -1);
    }
  `,
})
export class FormAlertComponent {}

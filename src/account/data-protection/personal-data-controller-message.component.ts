import { Component } from '@angular/core';
import { operatorCompany } from '../../environments/operator-company';

/**
 * Says which company is responsible for the player's personal data, and where to send questions about data protection.
 */
@Component({
  selector: 'personal-data-controller-message',
  template: `
    <p>
      Administratorem Twoich danych osobowych jest {{ company.name }} z siedzibą w miejscowości {{ company.seat }},
      {{ company.address }}, wpisana do rejestru przedsiębiorców Krajowego Rejestru Sądowego pod numerem
      {{ company.registerNumber }} ({{ company.registerCourt }}). Na pytania o ochronę danych osobowych odpowiada
      inspektor ochrony danych:
      <a [href]="'mailto:' + company.dataProtectionEmail">{{ company.dataProtectionEmail }}</a>.
    </p>
  `,
  styles: `
    :host {
      display: block;
      font-size: var(--qv-text-sm);
      color: var(--qv-ink-2);
    }
    a {
      font-weight: var(--qv-medium);
      color: var(--qv-accent);
    }
  `,
})
export class PersonalDataControllerMessageComponent {
  protected readonly company = operatorCompany;
}

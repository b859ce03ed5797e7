import { Component, computed, inject } from '@angular/core';
import { requireFields } from '../../../core/requests/require-fields';
import { reading } from '../../../core/requests/loaded';
import { AuthorizationService } from '../../../session/authorization.service';
import { refreshOnReturn } from '../../../session/refresh-on-return';
import { LoadingStateComponent } from '../../../ui/views/loading-state.component';

@Component({
  selector: 'profile',
  imports: [LoadingStateComponent],
  template: `
    <loading-state [of]="details.state()" (retry)="details.reload()" />
    @if (details.value(); as user) {
      <dl class="sheet">
        <div>
          <dt>Account Status:&nbsp;</dt>
          <dd [class]="user.verificated ? 'green' : 'red'">
            {{ user.verificated ? 'Zweryfikowany' : 'Niezweryfikowany' }}
          </dd>
        </div>
        @for (row of rows(); track row.label) {
          <div>
            <dt>{{ row.label }}:&nbsp;</dt>
            <dd>{{ row.value }}</dd>
          </div>
        }
      </dl>
    }
  `,
  styleUrls: ['../../pages/page.css', './profile.component.css'],
})
export class ProfileComponent {
  private readonly authorizationService = inject(AuthorizationService);
  protected readonly details = reading({
    read: () => this.authorizationService.getDetails().pipe(requireFields('login')),
  });

  protected readonly rows = computed(() => {
    const user = this.details.value();
    return [
      { label: 'Nazwa użytkownika', value: user?.login },
      { label: 'Imię', value: user?.first_name },
      { label: 'Nazwisko', value: user?.last_name },
      { label: 'Płeć', value: user?.gender },
      { label: 'Data urodzenia', value: user?.birth_date },
      { label: 'Adres', value: `${user?.address_1 ?? ''} ${user?.address_2 ?? ''}` },
      { label: 'Miasto', value: user?.city },
      { label: 'Kod pocztowy', value: user?.postal_code },
      { label: 'Kraj', value: user?.country },
      { label: 'E-mail', value: user?.email },
      { label: 'Telefon', value: user?.telephone },
      { label: 'Konto Bankowe', value: user?.payment?.bank_account },
    ];
  });

  constructor() {
    refreshOnReturn(() => this.details.reload());
  }
}

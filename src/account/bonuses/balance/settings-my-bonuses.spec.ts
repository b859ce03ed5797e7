import { registerLocaleData } from '@angular/common';
import pl from '@angular/common/locales/pl';
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { LOCALE_ID } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { SettingsMyBonusesComponent } from './settings-my-bonuses.component';

registerLocaleData(pl);

it('shows granted bonuses to the cent and in their own currency', async () => {
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      provideHttpClient(),
      provideHttpClientTesting(),
      { provide: LOCALE_ID, useValue: 'pl' },
    ],
  });
  const view = TestBed.createComponent(SettingsMyBonusesComponent);
  const bonus = {
    ...{ id: 1, product: 'casino', grant_date: '', expiry_date: '', status: 'Aktywny', raw_status: 'A' },
    ...{ real_part: '10.1', granted_amount: 20.2, turnover_sum: 1234.5, redemption_amount: 50 },
  };
  const results = [
    bonus,
    { ...bonus, id: 2, active_bonus_balance: { real: 0, bonus: 5, currency: 'eur' } },
    { ...bonus, id: 3, product: 'sportsbook', active_bonus_balance: { real: 0, bonus: 5, currency: 'pln' } },
  ];
  await view.whenStable();
  TestBed.inject(HttpTestingController)
    .expectOne(({ urlWithParams }) => urlWithParams.endsWith('list_bonuses/?page=1'))
    .flush({ count: 3, paginate_by: 10, next: null, previous: null, results });
  await view.whenStable();
  const cards = [...(view.nativeElement as HTMLElement).querySelectorAll('tbody tr')];
  const lines = cards.map((card) => [3, 5].map((at) => card.children[at]!.textContent.trim()));
  expect(lines).toEqual([
    ['Kwota 30.3€', 'Obrócona kwota 1\u00a0234,5€'],
    ['Kwota 30.3€', 'Obrócona kwota 1\u00a0234,5€'],
    ['Kwota 30.3 PLN', 'Obrócona kwota 1\u00a0234,5 PLN'],
  ]);
  expect(cards.map((card) => card.querySelectorAll('button').length)).toEqual([1, 1, 0]);
});

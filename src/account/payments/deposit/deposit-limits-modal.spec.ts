import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { EMPTY, NEVER, type Observable, of } from 'rxjs';
import { StatementCode } from '../../../records/payments.model';
import { AuthorizationService } from '../../../session/authorization.service';
import { PaymentService } from '../payment.service';
import { DepositLimitsModalComponent } from './deposit-limits-modal.component';

const flat = { has_parallel_limits: false, deposit_limit: 200, deposit_limit_period: 'D' };
const parallel = {
  has_parallel_limits: true,
  limits: [
    { type: 'deposit', period: 'M', value: 900 },
    { type: 'deposit', period: 'D', value: 200 },
    { type: 'lost', period: 'D', value: 0 },
  ],
};

it.each<{ name: string; answer: Observable<object>; shown: string[] }>([
  { name: 'the daily limits in force', answer: of(flat), shown: ['200', '10000', '10000'] },
  { name: 'the daily ones among parallel limits', answer: of(parallel), shown: ['200', '10000', '10000'] },
  {
    name: 'no monthly limit as a daily one',
    answer: of({ ...flat, wager_limit: 1000, wager_limit_period: 'M' }),
    shown: ['200', '', '10000'],
  },
  { name: 'nothing while the limits are unknown', answer: NEVER, shown: ['', '', ''] },
])('the form before the first deposit shows $name', async ({ answer, shown }) => {
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      { provide: AuthorizationService, useValue: { getMyLimits: () => answer, getExtraTerms: () => EMPTY } },
      { provide: PaymentService, useValue: {} },
    ],
  });
  const view = TestBed.createComponent(DepositLimitsModalComponent);
  await view.whenStable();
  view.componentInstance.checkDepositLimits({ accept_extra_terms: StatementCode.FirstLimits }).subscribe();
  await view.whenStable();
  const fields = (view.nativeElement as HTMLElement).querySelectorAll<HTMLInputElement>('input.qv-input');
  expect([...fields].map(({ value }) => value)).toEqual(shown);
});

import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { LOCALE_ID } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { registerLocaleData } from '@angular/common';
import pl from '@angular/common/locales/pl';
import { provideRouter } from '@angular/router';
import { environment } from '../../environments/environment';
import { MyLimit } from '../../records/my-limit.model';
import { PlayerSession } from '../../session/player-session';
import { ResponsibleGamingToolsService } from './responsible-gaming-tools.service';
import { TableLimitsFormComponent } from './table-limits-form.component';

registerLocaleData(pl);
const LIMITS = `${environment.gatewaysUrl.walletApi}api/user/set-limit/`;

const row = (type: string, period: string, more: object = {}) => ({
  type,
  period,
  value: 0,
  future_value: null,
  future_valid_from: null,
  sum: 0,
  ...more,
});
const PARALLEL = {
  has_parallel_limits: true,
  currency: 'pln',
  types: ['game_session_time', 'reality_check_interval', 'deposit'],
  defaults: true,
  deposit_W: 500,
  limits: [
    row('deposit', 'D', { value: 300, future_value: 0, sum: 12.5 }),
    row('deposit', 'W', { value: -1 }),
    row('deposit', 'M', { value: 900, future_value: 0, future_valid_from: '2027-03-22T00:00:00' }),
    row('reality_check_interval', 'D', { value: 60 }),
    row('game_session_time', 'D', {
      value: 1.5,
      sum: 90,
      future_value: 1.667,
      future_valid_from: '2027-03-16T00:00:00',
    }),
  ],
};

describe('limits of a player', () => {
  let service: ResponsibleGamingToolsService;
  let backend: HttpTestingController;
  const read = (answer: object | null) => {
    const seen: unknown[] = [];
    service.getParallelLimits().subscribe({ next: (one) => seen.push(one), error: () => seen.push('failed') });
    backend.expectOne(LIMITS).flush(answer);
    return seen;
  };

  beforeEach(() => {
    TestBed.configureTestingModule({
      providers: [
        provideRouter([]),
        provideHttpClient(),
        provideHttpClientTesting(),
        { provide: LOCALE_ID, useValue: 'pl' },
      ],
    });
    service = TestBed.inject(ResponsibleGamingToolsService);
    backend = TestBed.inject(HttpTestingController);
  });

  it("appear in the table in the server's order, and disappear when the player changes", () => {
    expect(read(PARALLEL)).toEqual([true]);
    expect(service.parallellLimitsTypes()).toEqual(['game_session_time', 'deposit']);
    expect(
      service.parallelLimitsData().map(({ name, currency, sumFormated, defaultValue }) => ({
        name,
        used: sumFormated,
        currency,
        defaultValue,
      })),
    ).toEqual([
      { name: 'deposit_D', used: '12.50 PLN', currency: 'PLN', defaultValue: null },
      { name: 'deposit_W', used: '0.00 PLN', currency: 'PLN', defaultValue: 500 },
      { name: 'deposit_M', used: '0.00 PLN', currency: 'PLN', defaultValue: null },
      { name: 'game_session_time_D', used: '1h 30m', currency: 'h', defaultValue: null },
    ]);

    expect(read({ has_parallel_limits: false })).toEqual([false]);
    expect(service.parallelLimitsData()).toEqual([]);
    read(PARALLEL);
    expect(read(null), 'nonsense is no answer').toEqual(['failed']);
    expect(service.parallelLimitsData()).toHaveLength(4);
    TestBed.inject(PlayerSession).change();
    expect([service.parallellLimitsTypes(), service.parallelLimitsData()]).toEqual([[], []]);
  });

  it('are listed in one row per type if the account has only one limit of each type', () => {
    const answer = {
      has_parallel_limits: false,
      deposit_limit: 50,
      deposit_limit_period: 'W',
      deposit_sum: 20,
      deposit_limit_future: '80',
      lost_limit: 0,
      game_session_time_limit: 120,
      game_session_used: 45,
    } as const;
    expect(MyLimit.listOf(answer).map(({ type, period, limit, used }) => [type, period, limit, used])).toEqual([
      ['wager', undefined, undefined, undefined],
      ['deposit', 'W', 50, 20],
      ['lost', undefined, 0, undefined],
      ['game_session_time', null, 120, 45],
    ]);
    const spans: unknown[] = [];
    service.getActiveAndFutureLimits().subscribe((one) => spans.push(one));
    backend.expectOne(LIMITS).flush(answer);
    expect(spans).toMatchObject([
      {
        active: [
          { type: 'deposit', limit: 50, amount: 20 },
          { type: 'game_session_time', limit: 120, amount: 45 },
        ],
        future: [{ type: 'deposit', limit: 80 }],
      },
    ]);
  });

  it('are sent in one request without cancelled edits, and a refusal is shown in its row', async () => {
    read(PARALLEL);
    const view = TestBed.createComponent(TableLimitsFormComponent);
    const saved = vi.fn();
    view.componentInstance.saveLimitSuccess.subscribe(saved);
    const page = view.nativeElement as HTMLElement;
    const press = async (name: string) => {
      await view.whenStable();
      [...page.querySelectorAll('button')].find((button) => button.textContent.trim() === name)!.click();
      await view.whenStable();
    };
    view.componentInstance.reload();
    await view.whenStable();
    const lines = [...page.querySelectorAll<HTMLTableRowElement>('tbody tr')];
    expect(lines.map(({ cells }) => [...cells].map((cell) => cell.textContent.trim()))).toEqual([
      ['Okres Dzienny', 'Aktualny 1,5 h', 'Użyty 1h 30m', 'Oczekujący 1,67 h', 'Ważny od 2027-03-16 00:00:00'],
      ['Okres Dzienny', 'Aktualny 300,00 PLN', 'Użyty 12.50 PLN'],
      ['Okres Tygodniowy', 'Aktualny nieograniczony', 'Użyty 0.00 PLN'],
      [
        ...['Okres Miesięczny', 'Aktualny 900,00 PLN', 'Użyty 0.00 PLN'],
        ...['Oczekujący nieograniczony', 'Ważny od 2027-03-22 00:00:00'],
      ],
    ]);

    const type = (name: string, text: string) => {
      const field = page.querySelector<HTMLInputElement>(`[aria-label="${name}"]`)!;
      field.value = text;
      field.dispatchEvent(new Event('input'));
    };
    await press('Ustaw Limit');
    type('Wpłata, Dzienny', '50');
    await press('Anuluj');
    await press('Ustaw Limit');
    type('Wpłata, Tygodniowy', '12,5');
    await press('Zapisz');
    await press('Zapisz');
    const sent = backend.expectOne(LIMITS);
    expect(sent.request.body).toBe('deposit_D=300&deposit_W=12.5&deposit_M=0&game_session_time_D=1.667');
    sent.flush({ errors: { deposit_W: ['Za mało', 'Podaj kwotę.'] } }, { status: 400, statusText: '' });
    await vi.waitFor(() =>
      expect([...page.querySelectorAll('.qv-msg')].map((one) => one.textContent)).toEqual(['Podaj kwotę.']),
    );
    expect(page.querySelector('app-modal')).toBeNull();

    await press('Zapisz');
    backend.expectOne(LIMITS).flush({ error: 'Limity są zamknięte.' }, { status: 400, statusText: '' });
    await vi.waitFor(() => expect(page.querySelector('app-modal')?.textContent).toContain('Limity są zamknięte.'));
    expect(saved).not.toHaveBeenCalled();
    await press('Zapisz');
    expect(page.querySelector('app-modal')).toBeNull();
    backend.expectOne(LIMITS).flush({});
    await vi.waitFor(() => expect(saved).toHaveBeenCalledOnce());
  });
});

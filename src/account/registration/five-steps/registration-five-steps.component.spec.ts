import { HttpErrorResponse } from '@angular/common/http';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { Command } from '../../../core/requests/command';
import { withoutKeys } from '../../../core/requests/command.fixture';
import { BehaviorSubject, type Observable, of, throwError } from 'rxjs';
import { AuthorizationService } from '../../../session/authorization.service';
import { LoginService } from '../../../session/login.service';
import { NavigationService } from '../../../session/navigation/navigation.service';
import { RegistrationService } from '../registration.service';
import { RegistrationButtonComponent } from './registration-five-steps.component';
import { RegistrationFiveStepsService, registrationFiveStepsTabs as tabs } from './registration-five-steps.service';

const failing = (status: number, error: unknown) =>
  new Command<object>(() => throwError(() => new HttpErrorResponse({ status, error })));
const refuse = (body: object) => failing(400, body);
const lost = () => failing(0, new ProgressEvent('error'));

/**
 * Waits until the registration has finished all its requests. `whenStable` alone doesn't wait for a request that is
 * sent after another one.
 */
async function settled(fixture: ComponentFixture<unknown>): Promise<void> {
  await fixture.whenStable();
  await new Promise((resolve) => setTimeout(resolve));
  await fixture.whenStable();
}

async function setUp(tab: number, options: object = { status: 'open_basic' }) {
  HTMLElement.prototype.scrollTo ??= () => undefined;
  const service = {
    fetchRegistrationSingleStepFormOptions: vi.fn((): Observable<object> => of(options)),
    registerUserSingleStep: vi.fn((_body: FormData): Command<object> => refuse({ errors: { password: ['!'] } })),
    fetchRegistrationSmsVerificationFormOptions: () => of({ ...options, status: 'sms_verification' }),
    smsVerificationSendCode: vi.fn(() => new Command(() => of(true))),
  };
  const session = {
    isLoggedIn: new BehaviorSubject(false),
    isLoggedInAsPlayer: () => false,
    isLoggedInAsMerchant: vi.fn(() => false),
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: RegistrationService, useValue: service },
      { provide: AuthorizationService, useValue: session },
      { provide: LoginService, useValue: {} },
      { provide: NavigationService, useValue: {} },
    ],
  });
  const state = TestBed.inject(RegistrationFiveStepsService);
  state.currentTab.set(tab);
  const fixture = TestBed.createComponent(RegistrationButtonComponent);
  await settled(fixture);
  const element = fixture.nativeElement as HTMLElement;
  const submit = async () => {
    element.querySelectorAll('registration-five-steps-inputs form')[tab]!.dispatchEvent(new Event('submit'));
    await settled(fixture);
  };
  const shown = () => [...element.querySelectorAll('.modal.is-visible h2')].map((title) => title.textContent.trim());
  const button = (text: string) =>
    [...element.querySelectorAll('button')].find((one) => one.textContent.trim() === text)!;
  return { service, session, state, submit, shown, element, button, fixture };
}

beforeEach(withoutKeys);

describe('a registration that somebody has left on the device', () => {
  const left = { status: 'sms_verification', user: { firstName: 'Zofia', telephone: '48500600701' } };

  it('shows neither his name nor his number, and sends him no code until somebody continues it', async () => {
    const { service, shown, element, button, fixture } = await setUp(tabs.Basic, left);
    expect(shown()).toEqual(['Niedokończona rejestracja']);
    expect(service.smsVerificationSendCode).not.toHaveBeenCalled();

    button('Dokończ rozpoczętą').click();
    await settled(fixture);
    expect(shown()).toEqual(['weryfikacja konta']);
    expect(service.smsVerificationSendCode).toHaveBeenCalledOnce();
    expect(element.textContent).toContain('…701');
    expect(element.textContent).not.toMatch(/Zofia|500600/);
    expect(button('Zmiana numeru telefonu')).toBeUndefined();
  });

  it('gives way to a new registration, and in a shop does so without asking', async () => {
    const { session, shown, button, fixture } = await setUp(tabs.Basic, left);
    button('Nowa rejestracja').click();
    await settled(fixture);
    expect(shown()).toEqual(['zarejestruj się']);
    fixture.destroy();

    session.isLoggedInAsMerchant.mockReturnValue(true);
    const next = TestBed.createComponent(RegistrationButtonComponent);
    await settled(next);
    expect(next.nativeElement.querySelector('.modal.is-visible h2').textContent).toBe('zarejestruj się');
  });
});

it('a tab is sent with an empty password, and the next one opens unless a field of the tab is refused', async () => {
  const { service, state, submit } = await setUp(tabs.Basic);
  state.forms.get(tabs.Basic)!.patchValue({ first_name: 'Zofia', last_name: 'Nowa' });
  await submit();
  const body = [...service.registerUserSingleStep.mock.calls[0]![0].entries()];
  expect(body[0]).toEqual(['password', '']);
  expect(body).toContainEqual(['first_name', 'Zofia']);
  expect(body.at(-1)).toEqual(['registration_product_type', 'sportsbook']);
  expect(state.currentTab()).toBe(tabs.Address);
});

describe('a closed registration', () => {
  const closed = async (isCashiers = false) => {
    const { session, state, fixture } = await setUp(tabs.Login);
    session.isLoggedInAsMerchant.mockReturnValue(isCashiers);
    state.forms.get(tabs.Address)!.patchValue({ city: 'Łódź' });
    state.forms.get(tabs.Login)!.patchValue({ login: 'zofia', password: 'p', accept_terms: true });
    fixture.destroy();
    return async () => {
      const next = TestBed.createComponent(RegistrationButtonComponent);
      await settled(next);
      const { city } = state.forms.get(tabs.Address)!.value;
      const { login, password, accept_terms } = state.forms.get(tabs.Login)!.value;
      return [state.currentTab(), city, login, password, accept_terms];
    };
  };
  const nothing = [tabs.Basic, '', '', '', false];

  it('opens again with all that was typed, except passwords and consents', async () => {
    const reopen = await closed();
    expect(await reopen()).toEqual([tabs.Login, 'Łódź', 'zofia', '', false]);
  });

  it('is forgotten after five minutes, even if the phone was asleep', async () => {
    const reopen = await closed();
    vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 5 * 60_000);
    expect(await reopen()).toEqual(nothing);
  });

  it("is forgotten at once on a cashier's device", async () => {
    const reopen = await closed(true);
    expect(await reopen()).toEqual(nothing);
  });
});

it('the tab for the identity document stays open until both sides are there and neither is refused', async () => {
  const { service, state, submit, element, fixture } = await setUp(tabs.Documents);
  state.registrationData.set({ nationality: 'pl' });
  const form = state.forms.get(tabs.Documents)!;
  form.patchValue({ proof_of_identity_type: 'ID', proof_of_identity_front: new File([], 'a.jpg') });
  await settled(fixture);
  await submit();
  expect(state.currentTab(), 'no back side').toBe(tabs.Documents);

  form.patchValue({ proof_of_identity_back: new File([], 'b.jpg') });
  service.registerUserSingleStep.mockReturnValueOnce(refuse({ errors: { proof_of_identity_back: ['Nieczytelne.'] } }));
  await submit();
  expect(state.currentTab()).toBe(tabs.Documents);
  expect(element.textContent).toContain('Nieczytelne.');

  form.patchValue({ proof_of_identity_type: 'P' });
  await settled(fixture);
  await submit();
  expect(state.currentTab()).toBe(tabs.Additional);
  const sent = service.registerUserSingleStep.mock.lastCall![0];
  expect(sent.has('proof_of_identity_back'), 'a passport has none').toBe(false);
});

it.each([
  { name: 'a field of an earlier tab', errors: { city: ['Nieznane miasto.'] }, tab: tabs.Address, dialogs: 1 },
  { name: 'a field that no tab has', errors: { fraud: ['Zadzwoń do nas.'] }, tab: tabs.Login, dialogs: 2 },
])('the last tab shows a refusal of $name', async ({ errors, tab, dialogs }) => {
  const { service, state, submit, shown, element } = await setUp(tabs.Login);
  state.forms.get(tabs.Login)!.patchValue({ login: 'zofia', email: 'z@b.pl', password: 'p', password_repeat: 'p' });
  service.registerUserSingleStep.mockReturnValueOnce(refuse({ errors }));
  await submit();
  expect([state.currentTab(), shown().length]).toEqual([tab, dialogs]);
  expect(element.textContent).toContain(Object.values(errors)[0]![0]);
  expect(JSON.stringify(state.registrationData()), 'sent passwords stay in their fields only').not.toContain('"p"');
});

it.each([
  { tab: tabs.Basic, status: 'sms_verification', title: 'Błąd przy rejestracji' },
  { tab: tabs.Login, status: 'open_basic', title: 'Rejestracja' },
  { tab: tabs.Login, status: 'sms_verification', title: 'weryfikacja konta' },
  { tab: tabs.Login, status: 'open_mail', title: 'Zarejestrowano poprawnie' },
])('after a lost answer on tab $tab, status "$status" leads to "$title"', async ({ tab, status, title }) => {
  const { service, state, submit, shown } = await setUp(tab);
  state.registrationData.set({ first_name: 'Zofia' });
  service.registerUserSingleStep.mockReturnValueOnce(lost());
  service.fetchRegistrationSingleStepFormOptions.mockReturnValueOnce(of({})).mockReturnValueOnce(of({ status }));
  await submit();
  expect(shown().at(-1)).toBe(title);
  const isForgotten = !('first_name' in state.registrationData());
  expect(isForgotten).toBe(!['Błąd przy rejestracji', 'Rejestracja'].includes(title));
});

/*
 * Tests how a registration copes with lost answers, rival dialogs and tabs, and changes of
 * telephone number. The server client, the login and the message services are fakes, while the
 * registration, its sender and the record shared between dialogs are real. Each test sets the fake
 * server's state, opens one or more dialogs and then compares what was sent and which messages
 * appeared. The clock is faked, so time-outs of minutes pass at once.
 */
import { HttpErrorResponse } from '@angular/common/http';
import { Component, inject } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { NEVER, type Observable, Subject, defer, of, take, throwError } from 'rxjs';
import { CommonModalService } from '../../core/messages/common-modal.service';
import { SnackbarService } from '../../core/messages/snackbar.service';
import { COMMAND_TIMEOUT, Command, type Outcome } from '../../core/requests/command';
import { withoutKeys } from '../../core/requests/command.fixture';
import { AuthorizationService } from '../../session/authorization.service';
import { LoginService } from '../../session/login.service';
import { NavigationService } from '../../session/navigation/navigation.service';
import { formOf } from '../../ui/forms/form-fields.component';
import { OwnRegistration } from './own-registration.service';
import { sharedRegistration } from './shared-registration';
import { RegistrationSender } from './registration-sender';
import { RegistrationSmsVerificationComponent } from './registration-sms-verification.component';
import { RegistrationService } from './registration.service';

/**
 * Hosts the verification component and provides its services, so each dialog created has a
 * registration of its own, which the test can reach as well.
 */
@Component({
  imports: [RegistrationSmsVerificationComponent],
  template: '<registration-sms-verification />',
  providers: [OwnRegistration, RegistrationSender],
})
class DialogComponent {
  readonly registration = inject(OwnRegistration);
  readonly sender = inject(RegistrationSender);
}

/**
 * A gateway error with an HTML body doesn't tell whether the server has carried out the request,
 * so the sender has to treat the result as open.
 */
const lost = () => throwError(() => new HttpErrorResponse({ status: 502, error: '<html>' }));
const zofia = { firstName: 'Zofia', telephone: '48500600701' };
const adam = { firstName: 'Adam', telephone: '48500600999' };
const nothing = { status: 'open_basic' } as const;
/**
 * The state in which the server holds a registration with this person's data and waits for the
 * code from the text message.
 */
const waiting = (user: object) => ({ status: 'sms_verification', user }) as const;
const EXPIRED = 'Rejestracja wygasła. Zacznij od początku.';
/**
 * Matches any message that contains this sentence, so the rest of the wording may change.
 */
const MAY_BE_OPEN = expect.stringContaining('Twoje konto może być już założone.');

/**
 * Builds the fakes around one server state. The argument is both what the server reports at first
 * and what a dialog opened at that time starts from.
 */
function setUp(options: object = nothing) {
  // The fakes look these fields up when they are called, so a test can change the server's state
  // or answers halfway through.
  const server = {
    options,
    isShop: false,
    reads: 0,
    failures: 0,
    answer: vi.fn((_what: string): Observable<unknown> => of(true)),
  };
  // Counts and answers per subscription, so a repeated read counts again. With failures set to 2,
  // the first two reads are lost and the third returns the options; further down the counter just
  // goes below zero.
  const read = () => defer(() => (server.reads++, server.failures-- > 0 ? lost() : of(server.options)));
  // The answer is asked for when the command runs its callback, and the label passed on records
  // what was sent.
  const command = (what: string) => new Command(() => server.answer(what));
  const client = {
    fetchRegistrationSingleStepFormOptions: read,
    fetchRegistrationBasicFormOptions: read,
    fetchRegistrationPersonalFormOptions: read,
    fetchRegistrationSmsVerificationFormOptions: read,
    // The labels make the record readable: a first step appears as its login, a second step as
    // "person", and a request for a code as the telephone number it was meant for.
    registerUserSingleStep: () => command('tabs'),
    registerUserBasic: ({ login }: { login: string }) => command(login),
    registerUserPersonal: () => command('person'),
    smsVerificationSendCode: command,
  };
  const logins = {
    lastAttempt: { login: 'Zofia', sentAt: 0 },
    logInByRegistrationCode: vi.fn(async (): Promise<Outcome<object> | undefined> => undefined),
  };
  // Dialogs and snack bars write to the same list, so a test sees each message in order, wherever
  // it would have appeared.
  const messages: string[] = [];
  const tell = ({ message }: { message: string }) => messages.push(message);
  TestBed.configureTestingModule({
    providers: [
      { provide: RegistrationService, useValue: client },
      { provide: AuthorizationService, useValue: { isLoggedInAsMerchant: () => server.isShop } },
      { provide: LoginService, useValue: logins },
      { provide: NavigationService, useValue: {} },
      { provide: CommonModalService, useValue: { error: tell, confirm: tell } },
      { provide: SnackbarService, useValue: { show: ({ content }: { content: string }) => messages.push(content) } },
    ],
  });
  // Can be called repeatedly in one test. Each call adds a dialog that continues from the server's
  // current state and takes the registration over from the one before.
  const open = () => {
    const fixture = TestBed.createComponent(DialogComponent);
    fixture.componentInstance.registration.goOn(server.options);
    return { fixture, ...fixture.componentInstance };
  };
  // Every call has a single argument, so flattening the calls gives a simple list of labels in the
  // order of sending.
  const sent = () => server.answer.mock.calls.flat();
  return { server, logins, messages, open, sent };
}

/**
 * Zofia's data as typed, with a stray space and without the country code. It has to be recognised
 * as the same person that the server reports as "Zofia" and "48500600701".
 */
function hers(): FormData {
  const body = new FormData();
  body.set('first_name', 'Zofia ');
  body.set('telephone', '500 600 701');
  return body;
}

// Storage is emptied before and after each test, so that what one dialog has noted there can't
// affect the next test.
beforeEach(() => {
  localStorage.clear();
  // The fake clock also moves along with real time. Otherwise code that waits for a timer would
  // hang wherever a test doesn't advance the clock itself.
  vi.useFakeTimers({ shouldAdvanceTime: true });
  onTestFinished(() => {
    vi.useRealTimers();
    localStorage.clear();
  });
});

describe('a registration whose answer was lost', () => {
  // A lost answer counts as success only if the server has her registration now and didn't have it
  // before. In the last row it was there from the start, so its presence proves nothing about this
  // request.
  it.each([
    { name: 'is done if the server now has it', before: nothing, after: waiting(zofia), ends: 'done' },
    { name: 'is unknown if the server has none', before: nothing, after: nothing, ends: 'unknown' },
    { name: "is unknown if a stranger's is still there", before: waiting(adam), after: waiting(adam), ends: 'unknown' },
    { name: "is done if it has replaced a stranger's", before: waiting(adam), after: waiting(zofia), ends: 'done' },
    { name: 'is unknown if the server had it before', before: waiting(zofia), after: waiting(zofia), ends: 'unknown' },
  ])('$name', async ({ before, after, ends }) => {
    withoutKeys();
    const { server, open } = setUp(before);
    // The state changes first and the answer is lost afterwards, as when a request is carried out
    // but its reply doesn't get through.
    server.answer.mockImplementation(() => ((server.options = after), lost()));
    expect((await open().registration.sendLastTab(hers(), vi.fn()))?.state).toBe(ends);
  });

  it("isn't confused with the first step that another dialog has sent just before", async () => {
    withoutKeys();
    const { server, open } = setUp();
    const his = new Subject<object>();
    // The first request stays open until the test answers it; the second one loses its answer.
    server.answer.mockReturnValueOnce(his.pipe(take(1))).mockReturnValueOnce(lost());
    void open().registration.sendFirstStep({ login: 'adam' });
    // Advancing by nothing lets waiting promises run, so Adam's request is out before Zofia's
    // starts.
    await vi.advanceTimersByTimeAsync(0);
    const result = open().registration.sendFirstStep({ login: 'zofia' });
    // This state names no user, so it could be the result of either step. Since Adam's has just
    // succeeded, Zofia's must stay unknown.
    server.options = { status: 'open_personal' };
    his.next({});
    await vi.advanceTimersByTimeAsync(1_000);
    expect((await result)?.state).toBe('unknown');
  });
});

it('a registration form is sent only once if its button is pressed twice', async () => {
  const { sender, registration } = setUp().open();
  const send = vi.fn(() => registration.checkTab(hers()));
  const form = formOf([{ name: 'login', label: '' }]);
  const first = sender.send(form, send);
  // The second press comes before anything is awaited, when the first has only just begun.
  void sender.send(form, send);
  // Checked without waiting: the form must be locked in the same turn in which the button was
  // pressed, or a quick second press would get through.
  expect([form.disabled, send.mock.calls.length]).toEqual([true, 1]);
  await first;
  expect([form.disabled, sender.isSending()]).toEqual([false, false]);
});

describe('once another dialog has taken over the registration', () => {
  it('nothing is read or sent, even before the storage event arrives', async () => {
    const { server, messages, open, sent } = setUp(waiting(adam));
    const { registration } = open();
    // Opening a second dialog takes the registration away from the first. No time passes for a
    // storage event, so the first has to find out when it is next used.
    open();
    // Three calls on the dialog that has lost the registration lead to no read, no request and a
    // single message, not three.
    await Promise.all([registration.sendCode(), registration.readSecondStep(), registration.sendSecondStep(hers())]);
    expect([server.reads, sent(), messages]).toEqual([0, [], [EXPIRED]]);
  });

  it('a lost request is neither retried nor reported, and the next one is sent after it has timed out', async () => {
    const { server, messages, open, sent } = setUp();
    // Adam's request never gets an answer, so it can only end by its time-out.
    server.answer.mockReturnValueOnce(NEVER);
    const his = open();
    void his.registration.sendFirstStep({ login: 'adam' });
    await vi.advanceTimersByTimeAsync(0);
    // Closing the dialog doesn't call back a request that is already out. Zofia's must still wait
    // for it, as it could otherwise arrive after hers.
    his.fixture.destroy();
    void open().registration.sendFirstStep({ login: 'zofia' });
    await vi.advanceTimersByTimeAsync(COMMAND_TIMEOUT + 1_000);
    // "adam" appears once, so it wasn't retried, and nobody is told about the failure of a dialog
    // that is gone.
    expect([sent(), messages]).toEqual([['adam', 'zofia'], []]);
  });
});

it('a registration waits until the request of a closed tab has timed out', async () => {
  const { open, sent } = setUp();
  // Notes a running request but ignores the returned function that would report its end, just as a
  // tab that has been closed would leave it.
  sharedRegistration.noteRequest();
  // Removes the timers this page may have set for the request, since those of a closed tab
  // wouldn't run either.
  vi.clearAllTimers();
  void open().registration.sendFirstStep({ login: 'zofia' });
  // One second before the time-out nothing may be sent; the two seconds that follow take the clock
  // one second beyond it.
  await vi.advanceTimersByTimeAsync(COMMAND_TIMEOUT - 1_000);
  expect(sent()).toEqual([]);
  await vi.advanceTimersByTimeAsync(2_000);
  expect(sent()).toEqual(['zofia']);
});

// The expected lists show what the server receives. A second "zofia" means that her first step was
// repeated, so that a late one from somebody else can't leave the second step attached to the
// wrong registration.
it.each([
  { name: 'not if no other first step can arrive late', before: () => undefined, steps: ['zofia', 'person'] },
  {
    name: "after another dialog's lost first step",
    // The returned function reports how the request ended. "Lost" leaves open whether Adam's step
    // will still reach the server.
    before: () => sharedRegistration.noteRequest('adam')('lost'),
    steps: ['zofia', 'zofia', 'person'],
  },
  {
    name: 'without storage',
    // With storage failing, other dialogs' requests can't be noted, so the registration has to
    // assume that there may be one and repeats the step.
    before: () =>
      vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
        throw new Error('full');
      }),
    steps: ['zofia', 'zofia', 'person'],
  },
])('whether the first step is sent again before the second one: $name', async ({ before, steps }) => {
  const { server, open, sent } = setUp();
  before();
  // Registered as a clean-up, so the broken storage is put right even if an expectation fails.
  onTestFinished(() => void vi.restoreAllMocks());
  const { registration } = open();
  await registration.sendFirstStep({ login: 'zofia' });
  // The server is now ready for the second step, as it would be after accepting the first.
  server.options = { status: 'open_personal' };
  await registration.sendSecondStep(hers());
  expect(sent()).toEqual(steps);
});

// The offset places the login after the first step if positive and before its end if negative.
// Adam's accepted step is harmless if her login came 1,000 ms later, but not if it came 1,000 ms
// earlier. A lost one may arrive at any time, so a later login doesn't help.
it.each([
  { name: 'her own, whose answer was lost', login: 'zofia', end: 'lost', after: 1, goesOn: true },
  { name: "Adam's, taken before she logged in", login: 'adam', end: 'accepted', after: 1_000, goesOn: true },
  { name: "Adam's, taken while she logged in", login: 'adam', end: 'accepted', after: -1_000, goesOn: false },
  { name: "Adam's, which may still arrive", login: 'adam', end: 'lost', after: 1_000, goesOn: false },
] as const)('whether Zofia may go on after a login, if a first step was $name', ({ login, end, after, goesOn }) => {
  // The fake login was made as "Zofia" and the step noted as "zofia", so the first row also
  // requires that capitals make no difference.
  const { logins, open } = setUp();
  sharedRegistration.noteRequest(login)(end);
  logins.lastAttempt.sentAt = Date.now() + after;
  expect(open().registration.goOnAfterLogin({ status: 'open_personal' })).toBe(goesOn);
});

describe("a new player's code", () => {
  // Each row changes just one of the two details, so a match of the name or of the number alone
  // isn't enough.
  it.each([
    { name: 'name', user: { ...zofia, firstName: 'Adam' } },
    { name: 'number', user: { ...zofia, telephone: adam.telephone } },
  ])("is neither requested nor checked if the server's registration has a stranger's $name", async ({ user }) => {
    const { server, logins, messages, open, sent } = setUp(waiting(zofia));
    const asking = open().registration;
    // The registration is replaced after the dialog has opened. The dialog has to read it again
    // before acting, as its own copy still looks right.
    server.options = waiting(user);
    await asking.sendCode();
    server.options = waiting(zofia);
    // A second dialog is opened on Zofia's data, so that checking a code is tested apart from
    // requesting one.
    const checking = open().registration;
    server.options = waiting(user);
    await checking.checkCode('123456', new AbortController().signal);
    expect([sent(), logins.logInByRegistrationCode.mock.calls, messages]).toEqual([[], [], [EXPIRED, EXPIRED]]);
  });

  it('goes to the corrected number, even if the correction arrived late and its answer was lost', async () => {
    withoutKeys();
    const { server, open, sent } = setUp(waiting(zofia));
    const { registration } = open();
    server.answer.mockReturnValueOnce(lost());
    // The number is typed with a plus sign and spaces, but must be sent and shown as digits only.
    await registration.sendCode('+48 600 700 801');
    // The correction did reach the server, although its answer was lost. The next request, which
    // names no number, has to pick up the new one from there.
    server.options = waiting({ ...zofia, telephone: '48600700801' });
    await registration.sendCode();
    expect([sent().at(-1), registration.telephone()]).toEqual(['48600700801', '48600700801']);
  });

  it.each([
    { name: 'goes to the corrected number, which the service only reports after the right code', isSent: true },
    { name: 'still goes to the first number if the other one got none', isSent: false },
  ])('$name', async ({ isSent }) => {
    const telephone = isSent ? '48600700801' : zofia.telephone;
    const { server, logins, messages, open, sent } = setUp(waiting(zofia));
    const { registration } = open();
    // An answer of false means that no code went to the new number, so the earlier one must stay
    // in use.
    server.answer.mockReturnValueOnce(of(isSent));
    await registration.sendCode('+48 600 700 801');
    // Without an argument, the code goes to the number that is currently valid. The server still
    // reports the old one here, which mustn't be mistaken for a stranger's registration.
    await registration.sendCode();
    await registration.checkCode('123456', new AbortController().signal);
    expect([sent().at(-1), messages]).toEqual([telephone, []]);
    // The code must be checked with the number it was sent to, or the login would be tried for the
    // wrong one.
    expect(logins.logInByRegistrationCode).toHaveBeenCalledWith({ code: '123456', telephone }, expect.any(AbortSignal));
  });

  // Three reads are tried at most: after two failures the third succeeds and the code is sent,
  // while after three the request is refused without sending anything.
  it.each([
    { failures: 2, sends: 1 },
    { failures: 3, sends: 0 },
  ])('is sent $sends times if $failures reads of the registration fail first', async ({ failures, sends }) => {
    const { server, open, sent } = setUp(waiting(zofia));
    const { registration } = open();
    server.failures = failures;
    const sending = registration.sendCode('1');
    // Long enough for the pauses between the repeated reads to pass.
    await vi.advanceTimersByTimeAsync(2_100);
    expect([(await sending)?.state, sent().length]).toEqual([sends ? 'done' : 'refused', sends]);
  });

  // Takes the refusal's body and returns a function for the mock, which creates a new error for
  // each request.
  const refused = (refusal: object) => () => throwError(() => new HttpErrorResponse({ status: 400, error: refusal }));
  // An error about the number is reported to the parent, and the dialog doesn't claim to have sent
  // a code. A refusal for asking too soon leaves that claim in place, because an earlier code may
  // be on its way.
  it.each([
    { name: 'wrong number', refusal: { errors: { telephone: ['Zły numer.'] } }, says: ['Zły numer.'], isSent: false },
    { name: 'too soon', refusal: { error_message: 'Poczekaj minutę.' }, says: [], isSent: true },
  ])('that the dialog requests by itself is refused: $name', async ({ refusal, says, isSent }) => {
    const { server, open } = setUp(waiting(zofia));
    server.answer.mockImplementation(refused(refusal));
    const { fixture } = open();
    await fixture.whenStable();
    const dialog = fixture.debugElement.children[0]!.componentInstance as RegistrationSmsVerificationComponent;
    const heard: string[] = [];
    dialog.verificationError.subscribe((text) => heard.push(text));
    await dialog.openModal();
    await fixture.whenStable();
    // Reads the text anew at each call, as the form changes during the test.
    const shown = () => (fixture.nativeElement as HTMLElement).querySelector('form')!.textContent;
    expect([heard, shown().includes('został wysłany')]).toEqual([says, isSent]);
    // In both cases the player must be able to ask again after half a minute.
    await vi.advanceTimersByTimeAsync(30_100);
    expect(shown()).toContain('Wyślij ponownie kod');

    server.answer.mockImplementation(() => of(true));
    // The second form is the one for correcting the number. Angular takes over a typed value on
    // the "input" event, so setting the field's value alone wouldn't reach the form.
    const form = (fixture.nativeElement as HTMLElement).querySelectorAll('form')[1]!;
    const field = form.querySelector('input')!;
    field.value = '+48 600700801';
    field.dispatchEvent(new Event('input'));
    form.dispatchEvent(new Event('submit'));
    // The submission runs asynchronously, so the text is polled until it shows the corrected
    // number without its plus sign and space.
    await vi.waitFor(() => expect(shown(), 'after a correction').toContain('wysłany na: 48600700801'));
  });

  const expired = { state: 'refused', status: 400, refusal: { error: EXPIRED } } as const;
  // If the registration has vanished after a check, the code may have worked although the answer
  // says otherwise or is missing. If it is unchanged, the account can't have been opened that way.
  it.each([
    { name: 'answer lost, registration gone', outcome: { state: 'unknown' }, after: nothing, words: [MAY_BE_OPEN] },
    { name: 'code refused, registration gone', outcome: expired, after: nothing, words: [MAY_BE_OPEN] },
    { name: 'not if the registration is unchanged', outcome: { state: 'unknown' }, after: waiting(zofia), words: [] },
  ] as const)('may have opened the account: $name', async ({ outcome, after, words }) => {
    const { server, logins, messages, open } = setUp(waiting(zofia));
    // Changes the server's state while the check is running, so the registration is still there
    // before it and may be gone after it.
    logins.logInByRegistrationCode.mockImplementation(async () => ((server.options = after), outcome));
    const result = await open().registration.checkCode('123456', new AbortController().signal);
    // Once the message has been shown, the result is undefined and the caller has nothing left to
    // explain. Without a message, the unknown outcome is handed on.
    expect([messages, result?.state]).toEqual([words, words.length ? undefined : 'unknown']);
  });

  // At home the code stays, so that it needn't be typed again. In a shop the field is emptied, as
  // the next customer may use the same screen.
  it.each([
    { place: 'a shop', isShop: true, left: '' },
    { place: 'a home', isShop: false, left: '123456' },
  ])('whose check got no answer stays in its field, but not in a shop: $place', async ({ isShop, left }) => {
    const { server, logins, open } = setUp(waiting(zofia));
    server.isShop = isShop;
    logins.logInByRegistrationCode.mockResolvedValue({ state: 'unknown' });
    const { fixture } = open();
    await fixture.whenStable();
    await (fixture.debugElement.children[0]!.componentInstance as RegistrationSmsVerificationComponent).openModal();
    const form = (fixture.nativeElement as HTMLElement).querySelector('form')!;
    const field = form.querySelector('input')!;
    field.value = '123456';
    field.dispatchEvent(new Event('input'));
    form.dispatchEvent(new Event('submit'));
    // The offer to send the code again marks the end of the check; only then is the field's
    // content final.
    await vi.waitFor(() => expect(form.textContent).toContain('Wyślij ponownie kod'));
    expect(field.value).toBe(left);
  });

  it('can be requested again after half a minute, but after five more minutes only for the same number', async () => {
    const { fixture } = setUp(waiting(zofia)).open();
    await fixture.whenStable();
    await (fixture.debugElement.children[0]!.componentInstance as RegistrationSmsVerificationComponent).openModal();
    await fixture.whenStable();
    const shown = () => (fixture.nativeElement as HTMLElement).querySelector('form')!.textContent;
    expect(shown()).not.toContain('Wyślij ponownie kod');
    await vi.advanceTimersByTimeAsync(30_100);
    // The "s" flag lets the dots match line breaks too, so the number, the change of number and
    // the new request must appear in this order across the form.
    expect(shown()).toMatch(/48500600701.*Zmiana numeru telefonu.*Wyślij ponownie kod/s);
    await vi.advanceTimersByTimeAsync(5 * 60_000);
    // After five minutes without activity, neither the number nor the way to change it may remain
    // on the screen.
    expect(shown()).not.toMatch(/500600|Zmiana/);
  });

  // The time allowed is shorter in a shop, and pointer, keyboard and input events must each start
  // it again.
  it.each([
    { sign: 'pointerdown', isShop: false, limit: 5 * 60_000 },
    { sign: 'keydown', isShop: true, limit: 2 * 60_000 },
    { sign: 'input', isShop: true, limit: 2 * 60_000 },
  ])('can be sent to another number until $limit ms after the last "$sign" event', async ({ sign, isShop, limit }) => {
    const { server, open } = setUp(waiting(zofia));
    server.isShop = isShop;
    const { fixture } = open();
    await fixture.whenStable();
    await (fixture.debugElement.children[0]!.componentInstance as RegistrationSmsVerificationComponent).openModal();
    // For a shop: the event comes after 110 s, and 110 s later the change is still offered, though
    // 220 s have passed in all. After 20 s more, 130 s have gone by since the event, beyond the
    // 120 s allowed.
    await vi.advanceTimersByTimeAsync(limit - 10_000);
    const form = (fixture.nativeElement as HTMLElement).querySelector('form')!;
    // The event has to bubble, as one from a real user would, to reach a listener on an enclosing
    // element.
    form.querySelector('input')!.dispatchEvent(new Event(sign, { bubbles: true }));
    await vi.advanceTimersByTimeAsync(limit - 10_000);
    expect(form.textContent).toContain('Zmiana numeru telefonu');
    await vi.advanceTimersByTimeAsync(20_000);
    expect(form.textContent).not.toContain('Zmiana');
  });
});

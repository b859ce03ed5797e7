import { DestroyRef, Service, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { type Observable, Subject, firstValueFrom, retry, throwError } from 'rxjs';
import { RegistrationStatus } from '../../records/account.enums';
import type { Registered, RegistrationOptions, SmsCheckAnswer } from '../../records/registration.model';
import { CommonModalService } from '../../core/messages/common-modal.service';
import { SnackbarService } from '../../core/messages/snackbar.service';
import { Command } from '../../core/requests/command';
import { AuthorizationService } from '../../session/authorization.service';
import { type Result, UNKNOWN_CHANGE, commands } from '../../session/commands';
import { LoginService } from '../../session/login.service';
import { NavigationService } from '../../session/navigation/navigation.service';
import { ANSWER_FAILED, serverMessage } from '../../ui/forms/server-messages';
import { sharedRegistration } from './shared-registration';
import { type Trace, isTraceOf, traceOf, traceOfForm } from './registration-trace';
import { RegistrationService } from './registration.service';
import { shopDevice } from './shop-device';

const EXPIRED = 'Rejestracja wygasła. Zacznij od początku.';
const MAY_BE_OPEN = 'Twoje konto może być już założone.';
const LOG_IN_HERE = 'Wybierz „Login” i podaj login i hasło z rejestracji.';
/** For shop devices that are logged in by themselves: they show no button for a player's login. */
const LOG_IN_ELSEWHERE = 'Zaloguj się w aplikacji lub na stronie Quorva loginem i hasłem z rejestracji.';
const WAIT_STEP = 200;

let dialogsOpened = 0;

type Options = Partial<RegistrationOptions>;
type Failure = Exclude<Result<never>, { state: 'done' }>;
/** Outcome of a registration request; undefined if its dialog has been closed or no longer owns the registration. */
export type RegistrationResult<Answer> = Result<Answer> | undefined;

/** A request that changes the unfinished registration on the server. */
interface Change<Answer> {
  command: Command<Answer>;
  read: () => Observable<Options>;
  /** How the registration looks on the server once this request has been taken. */
  leaves: Trace;
  /** Works out the server's lost answer from what the server now says about the registration. */
  answerOf: (options: Options) => Answer;
  /** The login that is sent, if this is the first of two steps. */
  login?: string;
  /** Called when the server has taken the request, whether its dialog is still there or not. */
  onTaken?: () => void;
}

/**
 * The server keeps one unfinished registration per browser, whichever tab asks, and whatever arrives last replaces it.
 * So every read and request of a registration passes through this service, and each dialog has its own instance. A
 * dialog owns the registration once it changes, drops or continues what the server has. When another dialog does so,
 * the first one closes, and nothing more is read or sent for it. Requests go one at a time. A further step is sent only
 * if the server still has what this dialog has left there.
 */
@Service({ autoProvided: false })
export class OwnRegistration {
  private readonly client = inject(RegistrationService);
  private readonly session = inject(AuthorizationService);
  private readonly loginService = inject(LoginService);
  private readonly navigationService = inject(NavigationService);
  private readonly messages = inject(CommonModalService);
  private readonly snackbar = inject(SnackbarService);
  private readonly dialog = inject(DestroyRef);
  private readonly isShopDevice = shopDevice();
  private readonly commands = commands();

  private readonly ends = new Subject<void>();
  /**
   * Emits when another dialog has taken over the registration, or the registration is gone: this dialog then closes.
   */
  readonly ended$ = this.ends.asObservable();
  private readonly number = signal<string | undefined>(undefined);
  /** The telephone number to which the codes are sent. */
  readonly telephone = this.number.asReadonly();

  /** Id of the dialog that owns the server's registration: an earlier dialog's, until this one takes over. */
  private ownerId = sharedRegistration.owner();
  /**
   * Whether this dialog has sent or taken over anything. Before that it has nothing on the server, and nothing to lose
   * to another dialog.
   */
  private hasBegun = false;
  private readonly place = ++dialogsOpened;
  private isOver = false;
  /**
   * How the server's registration may look after this dialog's requests. If answers were lost, there are several
   * possibilities.
   */
  private traces: Trace[] = [];
  /**
   * The registration as it was before its telephone number was corrected: the service may name the old number until the
   * code for the new one is right.
   */
  private beforeCode?: Trace;
  private mayBeOpen = false;
  /** The first step that this dialog has sent. It is sent again if a stranger's first step may have replaced it. */
  private firstStep?: { record: FirstStep; mayBeReplaced: boolean };
  /**
   * The login after which the player went on with his registration here; undefined once this dialog has sent a first
   * step.
   */
  private resumedBy?: LoginService['lastAttempt'];
  private lastTurn: Promise<unknown> = Promise.resolve();

  constructor() {
    sharedRegistration
      .changes()
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.mayGoOn());
  }

  /** Login of the account that is being opened. The player has to know its password. */
  get login(): string | undefined {
    return this.firstStep?.record.login ?? this.resumedBy?.login;
  }

  /**
   * Reads what a dialog needs when it opens: the choices of its form, and any unfinished registration that the server
   * still has, whoever began it.
   */
  find(form: 'oneForm' | 'twoSteps' | 'fiveTabs'): Promise<RegistrationResult<Options>> {
    return this.read(this.reads[form]);
  }

  /** Makes this dialog the owner of the server's registration, whoever had it before. */
  begin(): boolean {
    if (!this.mayGoOn()) return false;
    this.hasBegun = true;
    this.ownerId = sharedRegistration.takeOver();
    return true;
  }

  /**
   * Continues a registration that was found on the server. Returns false if another dialog has taken over since: the
   * server may no longer have that registration.
   */
  goOn(found: Options): boolean {
    this.hasBegun = true;
    this.traces = [traceOf(found)];
    return this.begin();
  }

  /**
   * Continues a registration that a login has brought back. Returns false if somebody else's first step may have
   * arrived late and replaced it.
   */
  goOnAfterLogin(found: Options): boolean {
    this.resumedBy = this.loginService.lastAttempt;
    if (this.isOvertaken()) this.end();
    return this.goOn(found);
  }

  /**
   * The registration is done. Nothing is left to read or send, so the dialog's final message stays open, whatever other
   * tabs do.
   */
  finish(): void {
    this.isOver = true;
    this.firstStep = undefined;
  }

  /**
   * Sends one of the first four tabs. The server only checks such a tab, as the password is still missing: the check
   * needn't wait for other requests.
   */
  async checkTab(body: FormData): Promise<RegistrationResult<Registered>> {
    if (!this.mayGoOn()) return undefined;
    const command = this.whileOwn(this.client.registerUserSingleStep(body));
    const result = await this.commands.send(command, { unknown: ANSWER_FAILED, notice: () => undefined });
    return this.mayGoOn() ? result : undefined;
  }

  sendLastTab(body: FormData, onTaken: () => void): Promise<RegistrationResult<Registered>> {
    const command = this.client.registerUserSingleStep(body);
    return this.inTurn(() => this.replace({ ...lastForm(body), command, read: this.reads.fiveTabs, onTaken }));
  }

  sendOneForm(body: FormData): Promise<RegistrationResult<unknown>> {
    const command = this.session.registerUser(body);
    return this.inTurn(() => this.replace<unknown>({ ...lastForm(body), command, read: this.reads.oneForm }));
  }

  sendFirstStep(record: FirstStep): Promise<RegistrationResult<unknown>> {
    return this.inTurn(async () => {
      const result = await this.replace(this.firstStepOf(record));
      this.firstStep = { record, mayBeReplaced: sharedRegistration.mayFirstStepArriveLate() };
      this.resumedBy = undefined;
      return result;
    });
  }

  readSecondStep(): Promise<RegistrationResult<Options>> {
    return this.readOwn(this.reads.secondStep);
  }

  sendSecondStep(body: FormData): Promise<RegistrationResult<Registered>> {
    return this.inTurn(async () => {
      const before = await this.renewFirstStep(await this.readSecondStep());
      if (before?.state !== 'done') return before;
      const command = this.client.registerUserPersonal(body);
      return this.send({ ...lastForm(body), command, read: this.reads.secondStep }, before.answer);
    });
  }

  readCodeStep(): Promise<RegistrationResult<Options>> {
    return this.readOwn(this.reads.code);
  }

  /**
   * Sends an SMS code to the player's telephone, or to `other`, which then becomes his number. Returns whether a code
   * was sent.
   */
  sendCode(other?: string): Promise<RegistrationResult<boolean>> {
    return this.inTurn(async () => {
      const before = await this.readCodeStep();
      if (before?.state !== 'done') return before;
      const telephone = other ?? this.telephone();
      if (!telephone) return undefined;
      const result = await this.send(
        {
          command: this.client.smsVerificationSendCode(telephone),
          read: this.reads.code,
          leaves: { ...traceOf(before.answer), telephone },
          answerOf: () => true,
        },
        before.answer,
      );
      if (result?.state === 'done') {
        this.traces.push((this.beforeCode = traceOf(before.answer)));
        // If the new number gets no code, the old one stays in force, and so does its code.
        if (result.answer) this.number.set(telephone.replace(/[+\s]/g, ''));
      }
      return result;
    });
  }

  /**
   * Checks a code. The right one opens the account and logs the player in, unless `frame`, its dialog, has been closed
   * by then.
   */
  async checkCode(code: string, frame: AbortSignal): Promise<RegistrationResult<SmsCheckAnswer>> {
    const before = await this.readCodeStep();
    if (before?.state !== 'done') return before;
    const telephone = this.telephone();
    if (!telephone || frame.aborted) return undefined;
    const { mayBeOpen } = this;
    this.mayBeOpen = true;
    const content = `${MAY_BE_OPEN} ${this.isShopDevice() ? LOG_IN_ELSEWHERE : LOG_IN_HERE}`;
    const tell = () => !this.isOver && this.snackbar.show({ content });
    frame.addEventListener('abort', tell);
    // The service expects the number URL-encoded twice: here, and once more when the form is sent.
    const record = { code, telephone: encodeURIComponent(telephone) };
    const result = await this.loginService.logInByRegistrationCode(record, frame);
    const isPlain = !result || result.state === 'done' || (result.state === 'refused' && 'errors' in result.refusal);
    // Whether the registration still waits for its code. If it doesn't, the account may be open: browsers sometimes
    // send a request twice, and the refusal may only answer the second one.
    const isWaiting = isPlain || (await this.readCodeStep())?.state === 'done';
    frame.removeEventListener('abort', tell);
    if (!result || frame.aborted) return undefined;
    if (!isWaiting) return this.end();
    if (result.state === 'unknown') return { ...result, message: UNKNOWN_CHANGE };
    this.mayBeOpen = mayBeOpen;
    return result.state === 'done' ? result : { ...result, message: serverMessage(result.refusal) ?? ANSWER_FAILED };
  }

  private readonly reads = {
    oneForm: () => this.session.getRegisterInputOptions(),
    twoSteps: () => this.client.fetchRegistrationBasicFormOptions(),
    fiveTabs: () => this.client.fetchRegistrationSingleStepFormOptions(),
    secondStep: () => this.client.fetchRegistrationPersonalFormOptions(),
    code: () => this.client.fetchRegistrationSmsVerificationFormOptions(),
  };

  private firstStepOf(record: FirstStep): Change<unknown> {
    return {
      command: this.client.registerUserBasic(record),
      read: this.reads.twoSteps,
      leaves: { steps: [RegistrationStatus.openPersonal] },
      answerOf: () => ({}),
      login: record.login,
    };
  }

  /**
   * Makes sure that the first step on the server is the player's own. A stranger's looks just the same, and the second
   * step would complete it: the account would have the player's name, and a password that somebody else knows. So the
   * player's first step is sent again if a stranger's may have arrived late.
   */
  private async renewFirstStep(before: RegistrationResult<Options>): Promise<RegistrationResult<Options>> {
    if (before?.state !== 'done') return before;
    if (this.isOvertaken()) return this.end();
    const { firstStep } = this;
    if (!firstStep || !(firstStep.mayBeReplaced || sharedRegistration.mayFirstStepArriveLate())) return before;
    const result = await this.send(this.firstStepOf(firstStep.record), before.answer);
    if (result?.state === 'done') return { state: 'done', answer: { status: RegistrationStatus.openPersonal } };
    if (result?.state === 'refused' && result.status) return this.end();
    return result && notSent();
  }

  /** Does the work once this dialog's earlier requests have ended, and those that other dialogs have under way. */
  private inTurn<Answer>(work: () => Promise<RegistrationResult<Answer>>): Promise<RegistrationResult<Answer>> {
    if (!this.hasBegun) this.begin();
    const turn = this.lastTurn.then(async () => {
      while (this.mayGoOn() && sharedRegistration.isRequestUnderWay())
        await new Promise((next) => setTimeout(next, WAIT_STEP));
      return work();
    });
    this.lastTurn = turn;
    return turn;
  }

  /**
   * Sends a registration, which replaces the one that the server keeps for this browser. The old one is read first: if
   * the answer is lost, only a difference between the two shows that the request was taken.
   */
  private async replace<Answer>(change: Change<Answer>): Promise<RegistrationResult<Answer>> {
    const before = await this.read(change.read);
    return before?.state === 'done' ? this.send(change, before.answer) : before;
  }

  private async send<Answer>(change: Change<Answer>, before: Options): Promise<RegistrationResult<Answer>> {
    if (!this.mayGoOn()) return undefined;
    const { command, read, leaves, answerOf, login, onTaken } = change;
    const noteEnd = sharedRegistration.noteRequest(login);
    const result = await this.commands.send(this.whileOwn(command), {
      lookUp: async () => {
        // The registration on the server may be somebody else's by now.
        if (!this.isOwner()) return false;
        const now = await firstValueFrom(read());
        return isTraceOf(leaves, now) && !isSame(now, before) && answerOf(now);
      },
      onResult: (result) => {
        const isRefused = result.state === 'refused' && !!result.status;
        noteEnd(result.state === 'done' ? 'taken' : isRefused ? 'refused' : 'lost');
        if (result.state === 'done') {
          this.traces = [leaves];
          onTaken?.();
        } else if (!isRefused) this.traces.push(leaves);
        // The player may get an e-mail whose link opens the account without this dialog.
        this.mayBeOpen ||= result.state === 'unknown' && leaves.steps.includes(RegistrationStatus.openMail);
      },
      // A failure is shown only as long as no other dialog has opened: it is none of the next person's business.
      notice: (result) =>
        result.state !== 'done' && this.isOwner() && this.place === dialogsOpened ? result.message : undefined,
    });
    return this.mayGoOn() ? result : undefined;
  }

  /**
   * Stops retrying a request once another dialog has taken over the registration. A try that is under way runs to its
   * end, so that the next registration knows when it may begin.
   */
  private whileOwn<Answer>({ request, rules }: Command<Answer>): Command<Answer> {
    const lost = throwError(() => new Error('The registration is another dialog’s'));
    return new Command((key) => (this.isOwner() ? request(key) : lost), rules);
  }

  private async read(read: () => Observable<Options>): Promise<RegistrationResult<Options>> {
    if (!this.mayGoOn()) return undefined;
    const reading = read().pipe(retry({ count: 2, delay: 1_000 }), takeUntilDestroyed(this.dialog));
    const result = await firstValueFrom(reading).then((answer) => ({ state: 'done', answer }) as const, notSent);
    return this.mayGoOn() ? result : undefined;
  }

  private async readOwn(read: () => Observable<Options>): Promise<RegistrationResult<Options>> {
    const result = await this.read(read);
    if (result?.state !== 'done') return result;
    const trace = this.traces.find((one) => isTraceOf(one, result.answer));
    if (!trace) return this.end();
    if (trace !== this.beforeCode) this.number.set(result.answer.user?.telephone);
    return result;
  }

  private isOvertaken(): boolean {
    return !!this.resumedBy && sharedRegistration.isOvertaken(this.resumedBy.login, this.resumedBy.sentAt);
  }

  private isOwner(): boolean {
    return !this.hasBegun || sharedRegistration.owner() === this.ownerId;
  }

  private mayGoOn(): boolean {
    if (this.dialog.destroyed) return false;
    if (!this.isOwner()) this.end();
    return !this.isOver;
  }

  /** The registration is lost: a message about that takes the dialog's place. */
  private end(): undefined {
    if (this.isOver) return;
    this.finish();
    this.ends.next();
    if (!this.mayBeOpen) return void this.messages.error({ message: EXPIRED });
    this.messages.confirm({
      title: 'Rejestracja',
      message: `${MAY_BE_OPEN} Spróbuj się zalogować loginem i hasłem podanymi przy rejestracji.`,
      confirmLabel: 'Zaloguj się',
      callback: () => this.navigationService.navigateToLogin(),
    });
  }
}

interface FirstStep {
  login: string;
}

/**
 * For the form that completes a registration: how the registration then looks on the server, and how a lost answer is
 * worked out from that.
 */
const lastForm = (body: FormData): Pick<Change<Registered>, 'leaves' | 'answerOf'> => ({
  leaves: traceOfForm(body),
  answerOf: ({ status, user }) => ({
    smsVerification: status === RegistrationStatus.smsVerification,
    user: user as Registered['user'],
  }),
});

const isSame = (one: Options, other: Options): boolean =>
  one.status === other.status && JSON.stringify(one.user) === JSON.stringify(other.user);

/** The result of a request that wasn't sent, because a read or request before it has failed. */
const notSent = (failure?: unknown): Failure => ({
  state: 'refused',
  status: 0,
  refusal: {},
  message: serverMessage(failure) ?? ANSWER_FAILED,
});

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
import { FAILED_CONTACT_SUPPORT, serverMessage } from '../../ui/forms/server-messages';
import { sharedRegistration } from './shared-registration';
import { type Fingerprint, matchesFingerprint, fingerprintOf, fingerprintOfForm } from './registration-fingerprint';
import { RegistrationService } from './registration.service';
import { shopDevice } from './shop-device';

const EXPIRED = 'Rejestracja wygasła. Zacznij od początku.';
const ACCOUNT_MAY_EXIST = 'Twoje konto może być już założone.';
const LOG_IN_HERE = 'Wybierz „Login” i podaj login i hasło z rejestracji.';
/** Shop devices show this text instead of `LOG_IN_HERE`, because they have no login button for players. */
const LOG_IN_ELSEWHERE = 'Zaloguj się w aplikacji lub na stronie Quorva loginem i hasłem z rejestracji.';
const WAIT_STEP = 200;

let dialogsOpened = 0;

type Options = Partial<RegistrationOptions>;
type Failure = Exclude<Result<never>, { state: 'done' }>;
/**
 * Result of a registration request. Undefined if the dialog was closed or another dialog has taken over the
 * registration.
 */
export type RegistrationResult<Answer> = Result<Answer> | undefined;

/** A request that changes the unfinished registration on the server. */
interface Change<Answer> {
  command: Command<Answer>;
  read: () => Observable<Options>;
  /** Expected state of the registration on the server after this request. */
  fingerprint: Fingerprint;
  /** Reconstructs a lost response from the current state of the registration on the server. */
  answerOf: (options: Options) => Answer;
  /** Login of the new account. Set only for the first step of a two-step registration. */
  login?: string;
  /** Called when the server has accepted the request, even if the dialog is closed by then. */
  onAccepted?: () => void;
}

/**
 * The server keeps only one unfinished registration per browser, and each new one replaces it. So only one dialog at a
 * time may own it. When a dialog in another tab takes over, the previous owner closes. All requests of a registration
 * must go through this service: before each further step, it checks that the server still has this dialog's
 * registration and not another person's.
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
   * Emits when this dialog can't continue, because the registration has expired or another dialog has taken it over.
   */
  readonly ended$ = this.ends.asObservable();
  private readonly number = signal<string | undefined>(undefined);
  /** Telephone number that receives the codes. */
  readonly telephone = this.number.asReadonly();

  /**
   * The registration's owner id, as this dialog last read or wrote it in the browser's storage. If the storage now
   * contains a different id, another dialog has taken over the registration.
   */
  private ownerId = sharedRegistration.owner();
  private hasBegun = false;
  private readonly dialogNumber = ++dialogsOpened;
  private isOver = false;
  /**
   * What this dialog's registration may look like on the server. There are several entries if the app doesn't know
   * whether the server has applied a change.
   */
  private fingerprints: Fingerprint[] = [];
  /**
   * State of the registration before the last SMS code was sent. While the server still returns this old state, its
   * telephone number is ignored, because the player may have corrected the number since.
   */
  private beforeCode?: Fingerprint;
  private accountMayExist = false;
  /**
   * The first step that this dialog has sent. It is sent again if another registration may have replaced it on the
   * server.
   */
  private firstStep?: { record: FirstStep; mayBeReplaced: boolean };
  /**
   * The player's last login attempt, if the server then asked him to finish his registration. Undefined if he has
   * started the registration in this dialog.
   */
  private resumedBy?: LoginService['lastAttempt'];
  private lastTurn: Promise<unknown> = Promise.resolve();

  constructor() {
    sharedRegistration
      .changes()
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.mayGoOn());
  }

  /** Login of the account that is being opened. */
  get login(): string | undefined {
    return this.firstStep?.record.login ?? this.resumedBy?.login;
  }

  /**
   * Loads the data that the dialog's form needs, such as the list of countries, and any unfinished registration that
   * the server still has.
   */
  find(form: 'oneForm' | 'twoSteps' | 'fiveTabs'): Promise<RegistrationResult<Options>> {
    return this.read(this.reads[form]);
  }

  /**
   * Makes this dialog the owner of the registration. A dialog that owned the registration before can't continue.
   * Returns false if this dialog was closed or its registration has ended.
   */
  begin(): boolean {
    if (!this.mayGoOn()) return false;
    this.hasBegun = true;
    this.ownerId = sharedRegistration.takeOver();
    return true;
  }

  /**
   * Continues a registration that was found on the server. Returns false if another dialog has taken over the
   * registration in the meantime.
   */
  goOn(found: Options): boolean {
    this.hasBegun = true;
    this.fingerprints = [fingerprintOf(found)];
    return this.begin();
  }

  /**
   * Continues the unfinished registration that the server returned after a login. Returns false if somebody else's
   * registration may have replaced it.
   */
  goOnAfterLogin(found: Options): boolean {
    this.resumedBy = this.loginService.lastAttempt;
    if (this.isOvertaken()) this.end();
    return this.goOn(found);
  }

  /** Called when the registration is finished. The final message then stays open, whatever happens in other tabs. */
  finish(): void {
    this.isOver = true;
    this.firstStep = undefined;
  }

  /**
   * Lets the server check what the player has typed so far. The server saves nothing until it has the password, so this
   * request doesn't have to wait for other registration requests.
   */
  async checkTab(body: FormData): Promise<RegistrationResult<Registered>> {
    if (!this.mayGoOn()) return undefined;
    const command = this.whileOwn(this.client.registerUserSingleStep(body));
    const result = await this.commands.send(command, { unknown: FAILED_CONTACT_SUPPORT, notice: () => undefined });
    return this.mayGoOn() ? result : undefined;
  }

  sendLastTab(body: FormData, onAccepted: () => void): Promise<RegistrationResult<Registered>> {
    const command = this.client.registerUserSingleStep(body);
    return this.inTurn(() => this.replace({ ...lastForm(body), command, read: this.reads.fiveTabs, onAccepted }));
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
   * Sends an SMS code to the player. If `other` is given, it becomes his new telephone number. Returns whether a code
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
          fingerprint: { ...fingerprintOf(before.answer), telephone },
          answerOf: () => true,
        },
        before.answer,
      );
      if (result?.state === 'done') {
        this.fingerprints.push((this.beforeCode = fingerprintOf(before.answer)));
        // If no code was sent to the new number, the old number and its code remain valid.
        if (result.answer) this.number.set(telephone.replace(/[+\s]/g, ''));
      }
      return result;
    });
  }

  /**
   * Checks an SMS code. The right code opens the account and logs the player in. When the dialog closes, `whileShown`
   * aborts, and the player isn't logged in.
   */
  async checkCode(code: string, whileShown: AbortSignal): Promise<RegistrationResult<SmsCheckAnswer>> {
    const before = await this.readCodeStep();
    if (before?.state !== 'done') return before;
    const telephone = this.telephone();
    if (!telephone || whileShown.aborted) return undefined;
    const { accountMayExist } = this;
    this.accountMayExist = true;
    const content = `${ACCOUNT_MAY_EXIST} ${this.isShopDevice() ? LOG_IN_ELSEWHERE : LOG_IN_HERE}`;
    const tell = () => !this.isOver && this.snackbar.show({ content });
    whileShown.addEventListener('abort', tell);
    // The service expects the number to be URL-encoded twice: here, and again when the request is sent.
    const record = { code, telephone: encodeURIComponent(telephone) };
    const result = await this.loginService.logInByRegistrationCode(record, whileShown);
    const isClear = !result || result.state === 'done' || (result.state === 'refused' && 'errors' in result.refusal);
    // If the server no longer has an unfinished registration, the account may already be open.
    const isWaiting = isClear || (await this.readCodeStep())?.state === 'done';
    whileShown.removeEventListener('abort', tell);
    if (!result || whileShown.aborted) return undefined;
    if (!isWaiting) return this.end();
    if (result.state === 'unknown') return { ...result, message: UNKNOWN_CHANGE };
    this.accountMayExist = accountMayExist;
    return result.state === 'done'
      ? result
      : { ...result, message: serverMessage(result.refusal) ?? FAILED_CONTACT_SUPPORT };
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
      fingerprint: { steps: [RegistrationStatus.openPersonal] },
      answerOf: () => ({}),
      login: record.login,
    };
  }

  /**
   * Sends the login and password from the player's first step again if another person's registration may have replaced
   * them on the server. Without this, the player could complete an account whose password the other person knows.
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

  /** Waits until earlier registration requests have ended, including those of other dialogs. Then runs `work`. */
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
   * Replaces the registration on the server. Reads the old one first: if the response is lost, a comparison then shows
   * whether the request was accepted.
   */
  private async replace<Answer>(change: Change<Answer>): Promise<RegistrationResult<Answer>> {
    const before = await this.read(change.read);
    return before?.state === 'done' ? this.send(change, before.answer) : before;
  }

  private async send<Answer>(change: Change<Answer>, before: Options): Promise<RegistrationResult<Answer>> {
    if (!this.mayGoOn()) return undefined;
    const { command, read, fingerprint, answerOf, login, onAccepted } = change;
    const noteEnd = sharedRegistration.noteRequest(login);
    const result = await this.commands.send(this.whileOwn(command), {
      checkOutcome: async () => {
        // By now, the registration on the server may be somebody else's.
        if (!this.isOwner()) return false;
        const now = await firstValueFrom(read());
        return matchesFingerprint(fingerprint, now) && !isSame(now, before) && answerOf(now);
      },
      onResult: (result) => {
        const isRefused = result.state === 'refused' && !!result.status;
        noteEnd(result.state === 'done' ? 'accepted' : isRefused ? 'refused' : 'lost');
        if (result.state === 'done') {
          this.fingerprints = [fingerprint];
          onAccepted?.();
        } else if (!isRefused) this.fingerprints.push(fingerprint);
        // Although the response was lost, the server may have accepted the registration and sent an e-mail. The player
        // can activate his account with the link in this e-mail, and the app isn't told.
        this.accountMayExist ||= result.state === 'unknown' && fingerprint.steps.includes(RegistrationStatus.openMail);
      },
      // If the player closes this dialog before the server responds, he still gets the error message of a failed
      // request. If another registration dialog has been opened since, the message isn't shown, because somebody else
      // may be using the device.
      notice: (result) =>
        result.state !== 'done' && this.isOwner() && this.dialogNumber === dialogsOpened ? result.message : undefined,
    });
    return this.mayGoOn() ? result : undefined;
  }

  /**
   * Stops a command from being sent or repeated once another dialog has taken over the registration. A request that is
   * already on its way isn't cancelled, because the other dialog waits until the server has responded to it.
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
    const fingerprint = this.fingerprints.find((one) => matchesFingerprint(one, result.answer));
    if (!fingerprint) return this.end();
    if (fingerprint !== this.beforeCode) this.number.set(result.answer.user?.telephone);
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

  /**
   * Called when this dialog can't continue its registration any more. Closes the dialog and shows a message instead.
   */
  private end(): undefined {
    if (this.isOver) return;
    this.finish();
    this.ends.next();
    if (!this.accountMayExist) return void this.messages.error({ message: EXPIRED });
    this.messages.confirm({
      title: 'Rejestracja',
      message: `${ACCOUNT_MAY_EXIST} Spróbuj się zalogować loginem i hasłem podanymi przy rejestracji.`,
      confirmLabel: 'Zaloguj się',
      callback: () => this.navigationService.navigateToLogin(),
    });
  }
}

interface FirstStep {
  login: string;
}

const lastForm = (body: FormData): Pick<Change<Registered>, 'fingerprint' | 'answerOf'> => ({
  fingerprint: fingerprintOfForm(body),
  answerOf: ({ status, user }) => ({
    smsVerification: status === RegistrationStatus.smsVerification,
    user: user as Registered['user'],
  }),
});

const isSame = (one: Options, other: Options): boolean =>
  one.status === other.status && JSON.stringify(one.user) === JSON.stringify(other.user);

/** Result of a request that wasn't sent because an earlier read or request has failed. */
const notSent = (failure?: unknown): Failure => ({
  state: 'refused',
  status: 0,
  refusal: {},
  message: serverMessage(failure) ?? FAILED_CONTACT_SUPPORT,
});

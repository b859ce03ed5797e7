import { DestroyRef, ElementRef, Injector, afterNextRender, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { FormGroup } from '@angular/forms';
import { EMPTY, type Observable, catchError, finalize, map, of, switchMap, tap } from 'rxjs';
import { RegistrationStatus } from '../../records/account.enums';
import type { CamelCased, RegistrationAnswer, RegistrationOptions } from '../../records/registration.model';
import { type RulesNow, type Outcome, outcomeNow } from '../../core/requests/command';
import { showFirstMark } from '../../ui/forms/first-mark';
import { pauseForm } from '../../ui/forms/form-field';
import { type OtherMessages, SERVER_SIDE, showServerMessages } from '../../ui/forms/server-messages';

/** The next try finds out. */
export const UNKNOWN_REGISTRATION = 'Nie wiemy, czy rejestracja doszła do skutku. Spróbuj ponownie za chwilę.';

export type Registered = Partial<CamelCased<RegistrationAnswer>>;

interface RegistrationRules<Answer> extends RulesNow<Answer> {
  /** Asks the server for what a lost answer may have said: a "yes", or nothing. */
  find: () => Observable<Answer | undefined>;
}

/** Sends the forms of a dialog that opens accounts, one at a time. To be made together with the dialog. */
export class RegistrationSender {
  private readonly destroyRef = inject(DestroyRef);
  private readonly injector = inject(Injector);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /** The last form may have been taken without a word. */
  private isInDoubt = false;

  constructor(readonly isSending = signal(false)) {}

  /** The form is closed until its outcome is there. A second press changes nothing. */
  send<Answer>(
    form: FormGroup,
    request: Observable<unknown>,
    { find, ...rules }: RegistrationRules<Answer>,
  ): Observable<Outcome<Answer>> {
    if (this.isSending()) return EMPTY;
    form.markAllAsDirty();
    const open = pauseForm(form);
    this.isSending.set(true);
    return request.pipe(
      outcomeNow(rules),
      switchMap((result) => this.cleared(result, find)),
      finalize(() => this.isSending.set(false)),
      takeUntilDestroyed(this.destroyRef),
      tap(open),
    );
  }

  /** Puts the words of a "no" on their fields and leads to the first one. What no field shows is the dialog's to tell. */
  explain(form: FormGroup, result: Outcome<unknown>): Partial<OtherMessages> & { isShown: boolean } {
    if (result.state !== 'refused') return { whole: UNKNOWN_REGISTRATION, rest: UNKNOWN_REGISTRATION, isShown: false };
    const messages = showServerMessages(form, result.refusal);
    const isShown = Object.values(form.controls).some((control) => control.enabled && control.hasError(SERVER_SIDE));
    if (isShown) afterNextRender(() => showFirstMark(this.element), { injector: this.injector });
    return { ...messages, isShown };
  }

  /** After a lost answer the account may be there all the same, and then the next try is refused: its login is taken. */
  private cleared<Answer>(
    result: Outcome<Answer>,
    find: () => Observable<Answer | undefined>,
  ): Observable<Outcome<Answer>> {
    if (result.state === 'done' || (result.state === 'refused' && !this.isInDoubt)) {
      this.isInDoubt = false;
      return of(result);
    }
    return find().pipe(
      catchError(() => of(undefined)),
      map((answer): Outcome<Answer> => (answer === undefined ? result : { state: 'done', answer })),
      // A step that is over casts no doubt on the next one.
      tap(({ state }) => (this.isInDoubt = state !== 'done')),
    );
  }
}

/** What the options say of a registration that is over but for the player's confirmation. */
export function registeredIn(options: Partial<RegistrationOptions> | null): Registered | undefined {
  const smsVerification = options?.status === RegistrationStatus.smsVerification;
  if (!smsVerification && options?.status !== RegistrationStatus.openMail) return undefined;
  return { smsVerification, user: options.user as Registered['user'] };
}

export const isRegistered = (body: unknown): body is Registered =>
  typeof body === 'object' && body !== null && !Array.isArray(body);

/** For services whose "yes" has no body worth reading. */
export const isAnything = (_body: unknown): _body is unknown => true;

import { DestroyRef, type Signal, computed, inject } from '@angular/core';
import {
  type Observable,
  type ObservableInput,
  catchError,
  defaultIfEmpty,
  defer,
  firstValueFrom,
  map,
  of,
} from 'rxjs';
import { SnackbarService } from '../core/messages/snackbar.service';
import { TapShieldService } from '../core/page/tap-shield.service';
import { type Command, type Outcome, outcome, refusalOf } from '../core/requests/command';
import { environment } from '../environments/environment';
import { FAILED_CONTACT_SUPPORT, allServerMessages, serverMessage } from '../ui/forms/server-messages';
import { PlayerSession } from './player-session';

/** The message for a command whose outcome is unknown. `advice` says what the player can do about it. */
export const unknownOutcomeMessage = (advice: string): string => `Nie wiemy, czy operacja doszła do skutku. ${advice}`;
export const UNKNOWN_CHANGE = unknownOutcomeMessage('Sprawdź to, zanim spróbujesz ponownie.');

/** An outcome check returns this when the server's data don't show whether the command was carried out. */
export const CANNOT_TELL = Symbol();
export type Found<Answer> = Answer | false | undefined | typeof CANNOT_TELL;

type Failed<Refusal> = Exclude<Outcome<never, Refusal>, { state: 'done' }>;
export type Refused<Refusal> = Extract<Failed<Refusal>, { state: 'refused' }>;

/** A command's outcome. Unless the command was carried out, it includes a message for the player. */
export type Result<Answer, Refusal = object> = { state: 'done'; answer: Answer } | (Failed<Refusal> & WithMessage);
interface WithMessage {
  message: string;
}

export interface SendRules<Answer, Refusal extends object> {
  /**
   * Called when the app can't be sure whether the server has carried out the command: after a lost response, and
   * sometimes after a refusal, which is passed as `refused`. Returns the response that the app should have received, or
   * false if the command wasn't carried out. After a refusal, check that this very command made the change, and not an
   * earlier one.
   */
  checkOutcome?: (refused?: Refused<Refusal>) => ObservableInput<Found<Answer>>;
  /**
   * Set this to true for every command that moves money, and also pass `checkOutcome`. If the services don't support
   * idempotency keys, the app then calls `checkOutcome` even after a refusal: the browser may have sent the request
   * twice, and the server may have refused only the second request.
   */
  movesMoney?: boolean;
  /**
   * Reads the server's state before the command is sent, for `checkOutcome` to compare with. Called only where the
   * services don't support idempotency keys.
   */
  readBefore?: () => Promise<unknown>;
  /** Called with every result, even if another player is logged in by then or another page is open. */
  onResult?: (result: Result<Answer, Refusal>) => void;
  /**
   * Message for the player if it is unknown whether the command was carried out. The default message asks him to check
   * before he tries again.
   */
  unknown?: string;
  /**
   * Called when the command was carried out, even if the player has left the page. Not called if he is no longer logged
   * in.
   */
  onSuccess?: (answer: Answer) => void;
  /**
   * Returns the notice for a player who has left the page before the result arrives. By default, he is told only about
   * a failure.
   */
  notice?: (result: Result<Answer, Refusal>) => string | undefined;
}

export interface Commands {
  /** Whether a command is being sent. Pages disable their submit button while this is true. */
  readonly isSending: Signal<boolean>;
  /**
   * Sends a command and returns its result. Returns undefined if the page has closed or the player has changed by then.
   * Does nothing while another command is being sent.
   */
  send<Answer, Refusal extends object>(
    command: Command<Answer, Refusal>,
    rules?: SendRules<Answer, Refusal>,
  ): Promise<Result<Answer, Refusal> | undefined>;
}

/**
 * Sends commands to the server, one at a time. Call this function in a field of a page, dialog or service. A command
 * isn't cancelled when the player leaves the page: he then sees its result as a notice. Another player never sees it.
 *
 *     private readonly commands = commands();
 *     protected readonly isSaving = this.commands.isSending;
 *
 *     protected async save(): Promise<void> {
 *       const checkOutcome = () => this.limits.areSaved();
 *       const result = await this.commands.send(this.limits.save(this.form.value), { checkOutcome });
 *       if (!result) return;
 *       if (result.state === 'done') this.isOpen.set(false);
 *       else this.error.set(result.message);
 *     }
 *
 * Dialogs and other components that can be closed without being destroyed must pass `isSeen`. It returns whether they
 * are open.
 */
export function commands(isSeen: () => boolean = () => true): Commands {
  const page = inject(DestroyRef);
  const snackbar = inject(SnackbarService);
  const session = inject(PlayerSession);
  const tapShield = inject(TapShieldService);
  const underWay = session.state<object | undefined>(undefined);
  return {
    isSending: computed(() => !!underWay()),
    async send<Answer, Refusal extends object>(
      command: Command<Answer, Refusal>,
      {
        checkOutcome,
        movesMoney,
        readBefore,
        onResult,
        onSuccess,
        unknown,
        notice = failureOf,
      }: SendRules<Answer, Refusal> = {},
    ) {
      if (underWay()) return undefined;
      const turn = {};
      underWay.set(turn);
      const sender = session.playerHash();
      // A command must never be repeated after its player has logged out, because it could reach the next player's
      // account. So a logout resets `isSameSession` to `false`.
      const isSameSession = session.state(false);
      isSameSession.set(true);
      // Comparing only the hashes isn't enough, because `playerHash` is undefined until the player's user info has
      // arrived.
      const isSenderHere = () => isSameSession() || session.playerHash() === sender;
      // If a guest logs in while his command is being sent, the command still counts as his.
      const isForUs = () => sender === undefined || isSenderHere();
      if (readBefore && !environment.idempotencyKeys) await readBefore().catch(() => undefined);
      let response = await firstValueFrom(outcome(command, isSenderHere));
      const mayBeDone = response.state === 'unknown' || (movesMoney && isInDoubt(response));
      if (mayBeDone && checkOutcome && isForUs()) {
        const found = await checkedOutcome<Answer, Refusal>(
          checkOutcome,
          response.state === 'refused' ? response : undefined,
        );
        // The outcome check searches the account that is logged in. If another player has logged in meanwhile, this may
        // be the wrong account, so the result is ignored.
        if (isForUs()) response = found;
      }
      const result = withMessage(response, unknown);
      tapShield.guard();
      if (underWay() === turn) underWay.set(undefined);
      // Call `isForUs()` before `onResult`, because `onResult` may log somebody in. After that, `isForUs()` could
      // return false, and the page that sent the command wouldn't get its result.
      const isOurs = isForUs();
      onResult?.(result);
      if (!isOurs) return undefined;
      if (result.state === 'done') onSuccess?.(result.answer);
      if (!page.destroyed && isSeen()) {
        tapShield.pauseBackButton();
        return result;
      }
      session.reloadOpenPages();
      const content = isSenderHere() && notice(inFull(result));
      if (content) snackbar.show({ content });
      return undefined;
    },
  };
}

/**
 * Whether the server may have carried out a command although no response confirms it. Without idempotency keys, even a
 * refused command may have been carried out: the browser may have sent the command twice, and the server may have
 * refused only the second copy.
 */
export const isInDoubt = ({ state }: Outcome<unknown>): boolean =>
  state === 'unknown' || (state === 'refused' && !environment.idempotencyKeys);

const failureOf = (result: Result<unknown>): string | undefined =>
  result.state === 'done' ? undefined : result.message;

/**
 * Adds the server's messages about single fields to the main message, for a notice that is shown after the form has
 * closed.
 */
const inFull = <Answer, Refusal>(result: Result<Answer, Refusal>): Result<Answer, Refusal> =>
  result.state === 'refused' ? { ...result, message: allServerMessages(result.refusal) ?? result.message } : result;

function withMessage<Answer, Refusal extends object>(
  result: Outcome<Answer, Refusal>,
  unknown = UNKNOWN_CHANGE,
): Result<Answer, Refusal> {
  if (result.state === 'done') return result;
  return {
    ...result,
    message: result.state === 'unknown' ? unknown : (serverMessage(result.refusal) ?? FAILED_CONTACT_SUPPORT),
  };
}

/**
 * Whether the server refused a request because nobody is logged in. Some services respond to guests with 403 instead of
 * 401.
 */
const needsLogin = (refused?: { status: number }): boolean => refused?.status === 401 || refused?.status === 403;

function checkedOutcome<Answer, Refusal extends object>(
  checkOutcome: NonNullable<SendRules<Answer, Refusal>['checkOutcome']>,
  refused?: Refused<Refusal>,
): Promise<Outcome<Answer, Refusal>> {
  type CommandOutcome = Outcome<Answer, Refusal>;
  // If the response was lost, the server may still be processing the command. So the outcome stays unknown, even if the
  // outcome check has found no change.
  const ifNotDone: CommandOutcome = refused ?? { state: 'unknown' };
  const found: Observable<CommandOutcome> = defer(() => checkOutcome(refused)).pipe(
    map((answer): CommandOutcome => {
      if (answer === CANNOT_TELL) return { state: 'unknown' };
      return answer === undefined || answer === false ? ifNotDone : { state: 'done', answer };
    }),
    // If the outcome check itself ends with an error, the command's outcome is unknown, even after a refusal: the
    // browser may have sent the command twice, and the first request may have succeeded.
    catchError((failure) =>
      of<CommandOutcome>(
        // If nobody is logged in, the server refuses both the command and the outcome check. Such a command counts as
        // refused.
        refused && needsLogin(refused) && needsLogin(refusalOf(failure)) ? refused : { state: 'unknown' },
      ),
    ),
    defaultIfEmpty<CommandOutcome, CommandOutcome>({ state: 'unknown' }),
  );
  return firstValueFrom(found);
}

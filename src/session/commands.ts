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
import { ANSWER_FAILED, allServerMessages, serverMessage } from '../ui/forms/server-messages';
import { PlayerSession } from './player-session';

/** The message for every unknown outcome. A page adds only what the player can do about it. */
export const unknownWords = (advice: string): string => `Nie wiemy, czy operacja doszła do skutku. ${advice}`;
export const UNKNOWN_CHANGE = unknownWords('Sprawdź to, zanim spróbujesz ponownie.');

/** What a look-up returns when the server's data don't show whether the command was carried out. */
export const CANNOT_TELL = Symbol();
export type Found<Answer> = Answer | false | undefined | typeof CANNOT_TELL;

type Failed<Refusal> = Exclude<Outcome<never, Refusal>, { state: 'done' }>;
export type Refused<Refusal> = Extract<Failed<Refusal>, { state: 'refused' }>;

/** A command's outcome, with words for the player unless it was carried out. */
export type Result<Answer, Refusal = object> = { state: 'done'; answer: Answer } | (Failed<Refusal> & Words);
interface Words {
  message: string;
}

export interface SendRules<Answer, Refusal extends object> {
  /**
   * Called when the command's answer was lost, to ask the server what it did. Returns the answer that the server must
   * have sent, or false or undefined if it hasn't acted so far, which leaves the outcome unknown.
   */
  lookUp?: (refused?: Refused<Refusal>) => ObservableInput<Found<Answer>>;
  /**
   * Where the services don't support idempotency keys, `lookUp` is also called after a refusal, which it gets as its
   * argument: a browser whose connection has closed sends the request again by itself, and the page gets only the
   * answer to the second request. `lookUp` must then find what this very command has done, not what was true before:
   * `look-ups.ts` helps with that. Without `movesMoney` a refusal is believed: at worst a player reads "no" although
   * the change was made.
   */
  movesMoney?: boolean;
  /**
   * Reads the server's state before the command is sent, where the services don't support idempotency keys. If this
   * fails, the command is sent all the same.
   */
  lookBefore?: () => Promise<unknown>;
  /** Called with every result, whoever is logged in by then and whatever page is open. */
  onResult?: (result: Result<Answer, Refusal>) => void;
  /** What the player reads when the outcome is unknown: `unknownWords` with the page's own advice. */
  unknown?: string;
  /** Called when the command is done and its player still logged in, on whatever page he is by then. */
  onSuccess?: (answer: Answer) => void;
  /**
   * Returns the notice for a player who left the page before the result came. Without this rule he sees a failure's own
   * message, and nothing about a success.
   */
  notice?: (result: Result<Answer, Refusal>) => string | undefined;
}

export interface Commands {
  /** Whether a command is being sent: the button that sends it is disabled meanwhile. */
  readonly isSending: Signal<boolean>;
  /**
   * Sends a command and returns its result, or undefined if the page has closed or the player has left by then. Does
   * nothing while another command is being sent.
   */
  send<Answer, Refusal extends object>(
    command: Command<Answer, Refusal>,
    rules?: SendRules<Answer, Refusal>,
  ): Promise<Result<Answer, Refusal> | undefined>;
}

/**
 * Sends commands to the server. Create it together with a page, a dialog or a service, which then sends one command at
 * a time. Each command runs to its end whatever becomes of the page, and the player sees its result: on the page, or as
 * a notice when he has left it. Another player never sees it.
 *
 *     private readonly commands = commands();
 *     protected readonly isSaving = this.commands.isSending;
 *
 *     protected async save(): Promise<void> {
 *       const result = await this.commands.send(this.limits.save(this.form.value), { lookUp: () => this.limits.areSaved() });
 *       if (!result) return;
 *       if (result.state === 'done') this.isOpen.set(false);
 *       else this.error.set(result.message);
 *     }
 *
 * `isSeen` is for dialogs and the like that can be closed without being destroyed.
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
        lookUp,
        movesMoney,
        lookBefore,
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
      // True until the player changes. The hash alone isn't enough: it is undefined until the user info has arrived.
      const isUnchanged = session.state(false);
      isUnchanged.set(true);
      const isSenderHere = () => isUnchanged() || session.playerHash() === sender;
      // A command that a guest has sent still counts as his after he has logged in.
      const isForUs = () => sender === undefined || isSenderHere();
      if (lookBefore && !environment.idempotencyKeys) await lookBefore().catch(() => undefined);
      let response = await firstValueFrom(outcome(command, isSenderHere));
      const mayBeDone = response.state === 'unknown' || (movesMoney && isInDoubt(response));
      if (mayBeDone && lookUp && isForUs()) {
        const found = await lookedUp<Answer, Refusal>(lookUp, response.state === 'refused' ? response : undefined);
        // If somebody else has logged in meanwhile, his account can't tell what became of this command.
        if (isForUs()) response = found;
      }
      const result = withWords(response, unknown);
      tapShield.guard();
      if (underWay() === turn) underWay.set(undefined);
      // Worked out before `onResult`, which may log the player in: then he wouldn't count as the sender any more.
      const isOurs = isForUs();
      onResult?.(result);
      if (!isOurs) return undefined;
      if (result.state === 'done') onSuccess?.(result.answer);
      if (!page.destroyed && isSeen()) {
        tapShield.pauseBackButton();
        return result;
      }
      session.tellUnseenChange();
      const content = isSenderHere() && notice(inFull(result));
      if (content) snackbar.show({ content });
      return undefined;
    },
  };
}

/**
 * Whether a command may have been carried out although no answer confirms it. Without idempotency keys that is also
 * possible after a refusal: it may be the answer to a second request that the browser has sent by itself.
 */
export const isInDoubt = ({ state }: Outcome<unknown>): boolean =>
  state === 'unknown' || (state === 'refused' && !environment.idempotencyKeys);

const failureOf = (result: Result<unknown>): string | undefined =>
  result.state === 'done' ? undefined : result.message;

/** For a notice that is shown after the form has closed: its message includes what the server says of single fields. */
const inFull = <Answer, Refusal>(result: Result<Answer, Refusal>): Result<Answer, Refusal> =>
  result.state === 'refused' ? { ...result, message: allServerMessages(result.refusal) ?? result.message } : result;

function withWords<Answer, Refusal extends object>(
  result: Outcome<Answer, Refusal>,
  unknown = UNKNOWN_CHANGE,
): Result<Answer, Refusal> {
  if (result.state === 'done') return result;
  return {
    ...result,
    message: result.state === 'unknown' ? unknown : (serverMessage(result.refusal) ?? ANSWER_FAILED),
  };
}

/** Whether the server refuses because nobody is logged in. Some services say 403 to a guest, not 401. */
const isForPlayers = (refused?: { status: number }): boolean => refused?.status === 401 || refused?.status === 403;

function lookedUp<Answer, Refusal extends object>(
  lookUp: NonNullable<SendRules<Answer, Refusal>['lookUp']>,
  refused?: Refused<Refusal>,
): Promise<Outcome<Answer, Refusal>> {
  type CommandOutcome = Outcome<Answer, Refusal>;
  // If the look-up finds that nothing was done, a refusal is final. A command without an answer stays unknown: the
  // server may still be at work on it.
  const notDone: CommandOutcome = refused ?? { state: 'unknown' };
  // If the look-up fails, an earlier copy of the command may have been carried out unnoticed. A refusal is final only
  // if it names mistakes in form fields: an earlier copy with the same mistakes was refused, too.
  const unseen: CommandOutcome = refused && 'errors' in refused.refusal ? refused : { state: 'unknown' };
  const found: Observable<CommandOutcome> = defer(() => lookUp(refused)).pipe(
    map((answer): CommandOutcome => {
      if (answer === CANNOT_TELL) return { state: 'unknown' };
      return answer === undefined || answer === false ? notDone : { state: 'done', answer };
    }),
    // If both the command and its look-up are refused because nobody is logged in, nothing was done.
    catchError((failure) =>
      of(refused && isForPlayers(refused) && isForPlayers(refusalOf(failure)) ? refused : unseen),
    ),
    defaultIfEmpty<CommandOutcome, CommandOutcome>(unseen),
  );
  return firstValueFrom(found);
}

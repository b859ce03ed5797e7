import { type Signal, inject } from '@angular/core';
import { type Observable, firstValueFrom, from } from 'rxjs';
import type { Command } from '../../core/requests/command';
import { AuthorizationService } from '../../session/authorization.service';
import { type Result, commands } from '../../session/commands';
import { type CompulsoryDialog, CompulsoryDialogs } from '../../session/compulsory-dialogs.service';

interface AnswerRules {
  /**
   * True if the player answers "no". If the server's response to a "no" is lost, the app can't find out whether the
   * "no" has arrived, because the server asks the question again in either case.
   */
  isNo?: boolean;
  /** Called when the server has accepted the answer, even if the dialog is closed by then. */
  onAccepted?: () => void;
}

interface CompulsoryAnswer {
  readonly isSending: Signal<boolean>;
  /**
   * Sends the player's answer. Once the server has accepted it, the dialog isn't opened again. The response `false`
   * doesn't count as accepted.
   */
  send(command: Command, rules?: AnswerRules): Promise<Result<unknown> | undefined>;
}

/** Creates the sender for the player's answer in a compulsory dialog. Call this function in an injection context. */
export function compulsoryAnswer(dialog: CompulsoryDialog): CompulsoryAnswer {
  const session = inject(AuthorizationService);
  const dialogs = inject(CompulsoryDialogs);
  const { isSending, send } = commands();
  const isSettled = async () => {
    const question: Observable<unknown> =
      dialog === 'confirm-limits-modal' ? from(session.getBalance()) : session.getInfo();
    await firstValueFrom(question);
    return !dialogs.isDue(dialog);
  };
  return {
    isSending,
    send: (command, { isNo, onAccepted } = {}) =>
      send(command, {
        checkOutcome: isNo ? undefined : isSettled,
        onResult: (result) => {
          if (result.state !== 'done' || result.answer === false) return;
          dialogs.markAnswered(dialog);
          onAccepted?.();
        },
      }),
  };
}

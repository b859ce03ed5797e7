import { type Signal, inject } from '@angular/core';
import { type Observable, firstValueFrom, from } from 'rxjs';
import type { Command } from '../../core/requests/command';
import { AuthorizationService } from '../../session/authorization.service';
import { type Result, commands } from '../../session/commands';
import { type CompulsoryDialog, CompulsoryDialogs } from '../../session/compulsory-dialogs.service';

interface AnswerRules {
  /**
   * Whether the player says "no". The server keeps asking after a "no", so a look-up can't tell whether the answer has
   * arrived.
   */
  isNo?: boolean;
  /** Called once the server has taken the answer, whether the dialog is still open or not. */
  onAccepted?: () => void;
}

interface CompulsoryAnswer {
  readonly isSending: Signal<boolean>;
  /**
   * Sends the player's answer. Once the server has taken it, the dialog is no longer due, even if it is still open. If
   * the server replies `false`, the dialog stays due.
   */
  send(command: Command, rules?: AnswerRules): Promise<Result<unknown> | undefined>;
}

/** Sends what the player answers in a compulsory dialog. Call it in the dialog's constructor. */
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
        lookUp: isNo ? undefined : isSettled,
        onResult: (result) => {
          if (result.state !== 'done' || result.answer === false) return;
          dialogs.settle(dialog);
          onAccepted?.();
        },
      }),
  };
}

import { type Signal, inject } from '@angular/core';
import { type Observable, firstValueFrom, from } from 'rxjs';
import type { Command } from '../../core/requests/command';
import { AuthorizationService } from '../../session/authorization.service';
import { type Result, commands } from '../../session/commands';
import { type CompulsoryDialog, CompulsoryDialogs } from '../../session/compulsory-dialogs.service';

interface AnswerRules {
  /** A "no" leaves the question due, so nothing shows whether it has arrived. */
  isNo?: boolean;
  /** Whether it is this answer that has settled the question, and not one from another device. */
  isOwn?: () => Promise<boolean>;
  /** Runs when the question is settled, whether its dialog is still there or not. */
  always?: () => void;
}

interface CompulsoryAnswer {
  readonly isSending: Signal<boolean>;
  /** Unless the answer is false the question is settled, and has left the queue, whether its dialog is still there or not. */
  send(command: Command, rules?: AnswerRules): Promise<Result<unknown> | undefined>;
}

/** Sends what the player answers in a compulsory dialog. To be made together with it. */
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
    send: (command, { isNo, isOwn, always } = {}) =>
      send(command, {
        lookUp: isNo ? undefined : async () => (await isSettled()) && (!isOwn || isOwn()),
        always: (result) => {
          if (result.state !== 'done' || result.answer === false) return;
          dialogs.settle(dialog);
          always?.();
        },
      }),
  };
}

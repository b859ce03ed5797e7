import { type Signal, inject } from '@angular/core';
import { type Observable, from, map } from 'rxjs';
import type { Command } from '../../core/requests/command';
import { AuthorizationService } from '../../session/authorization.service';
import { type Result, commands } from '../../session/commands';
import { type CompulsoryDialog, CompulsoryDialogs } from '../../session/compulsory-dialogs.service';

interface CompulsoryAnswer {
  readonly isSending: Signal<boolean>;
  /**
   * Unless the answer is false the question is settled, and has left the queue, whether its dialog is still there or not.
   * `always` runs then too.
   */
  send(command: Command, always?: () => void): Promise<Result<unknown> | undefined>;
}

/** Sends what the player answers in a compulsory dialog. To be made together with it. */
export function compulsoryAnswer(dialog: CompulsoryDialog): CompulsoryAnswer {
  const session = inject(AuthorizationService);
  const dialogs = inject(CompulsoryDialogs);
  const { isSending, send } = commands();
  const isSettled = () => {
    const question: Observable<unknown> =
      dialog === 'confirm-limits-modal' ? from(session.getBalance()) : session.getInfo();
    return question.pipe(map(() => !dialogs.isDue(dialog)));
  };
  return {
    isSending,
    send: (command, always) =>
      send(command, {
        lookUp: isSettled,
        always: (result) => {
          if (result.state !== 'done' || result.answer === false) return;
          dialogs.settle(dialog);
          always?.();
        },
      }),
  };
}

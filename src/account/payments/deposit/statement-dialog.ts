import { type Signal, inject, signal } from '@angular/core';
import { type Observable, Subject, map, take } from 'rxjs';
import type { Command } from '../../../core/requests/command';
import type { StatementCode } from '../../../records/payments.model';
import { AuthorizationService } from '../../../session/authorization.service';
import { type SendRules, commands } from '../../../session/commands';
import type { ModalComponent } from '../../../ui/dialogs/modal.component';
import { OPERATION_FAILED, allServerMessages } from '../../../ui/forms/server-messages';

const MADE = 'Oświadczenie zostało zapisane.';

interface StatementDialog {
  readonly isSaving: Signal<boolean>;
  readonly error: Signal<string>;
  /** Opens the dialog. Emits true when the player has made the declaration, false when he closes the dialog. */
  ask(): Observable<boolean>;
  leave(): void;
  /** Sends the player's declaration. `before` is a command that has to succeed first, such as saving his limits. */
  save<T>(statement: Command<boolean>, before?: { command: Command<T>; rules: SendRules<T, object> }): Promise<void>;
}

/** A dialog in which the player has to declare something before a deposit, such as where his money comes from. */
export function statementDialog(code: StatementCode, modal: () => ModalComponent): StatementDialog {
  const authorizationService = inject(AuthorizationService);
  const sender = commands(() => modal().visible());
  const answers = new Subject<boolean>();
  const error = signal('');
  const isMade = () => authorizationService.getExtraTerms().pipe(map(({ accept_extra_terms: due }) => due !== code));
  return {
    isSaving: sender.isSending,
    error: error.asReadonly(),
    ask() {
      error.set('');
      modal().show();
      return answers.pipe(take(1));
    },
    leave: () => answers.next(false),
    async save(statement, before) {
      error.set('');
      // `movesMoney` is set although no money moves, because it makes the app check whether a refused request has in
      // fact succeeded. The browser may have sent the request twice, and the server may have refused only the second
      // copy. Such a refusal must not keep the player from making his deposit.
      const prepared = before && (await sender.send(before.command, { ...before.rules, movesMoney: true }));
      if (before && !prepared) return;
      const result =
        prepared && prepared.state !== 'done'
          ? prepared
          : await sender.send(statement, {
              checkOutcome: isMade,
              movesMoney: true,
              notice: (result) =>
                result.state === 'done' ? (result.answer ? MADE : OPERATION_FAILED) : result.message,
            });
      if (!result) return;
      if (result.state === 'refused') return error.set(allServerMessages(result.refusal) ?? result.message);
      if (result.state !== 'done') return error.set(result.message);
      if (!result.answer) return error.set(OPERATION_FAILED);
      modal().hide();
      answers.next(true);
    },
  };
}

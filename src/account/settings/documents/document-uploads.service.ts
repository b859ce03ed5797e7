import { type DestroyRef, Service } from '@angular/core';
import type { Command } from '../../../core/requests/command';
import { DocumentsType } from '../../../records/documents.model';
import { type Commands, type Result, type SendRules, commands } from '../../../session/commands';

const SENT = 'Dokument został poprawnie wysłany.';

/** Sends documents of one kind. `isSending` is true during an upload. */
function upload() {
  let page: DestroyRef | undefined;
  const changes: Commands = commands(() => !page?.destroyed);
  return {
    isSending: changes.isSending,
    send(from: DestroyRef, command: Command, rules: SendRules<unknown, object>) {
      if (!changes.isSending()) page = from;
      const notice = (result: Result<unknown>) => (result.state === 'done' ? SENT : result.message);
      return changes.send(command, { notice, ...rules });
    },
  };
}

/** Uploads documents. An upload continues after the player has left the page, and is still shown when he comes back. */
@Service()
export class DocumentUploads {
  readonly of = {
    [DocumentsType.identity]: upload(),
    [DocumentsType.address]: upload(),
    [DocumentsType.payment]: upload(),
  };
}

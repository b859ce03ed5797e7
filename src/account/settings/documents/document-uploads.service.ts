import { type DestroyRef, Service } from '@angular/core';
import type { Command } from '../../../core/requests/command';
import { DocumentsType } from '../../../records/documents.model';
import { type Commands, type Result, type SendRules, commands } from '../../../session/commands';

const SENT = 'Dokument został poprawnie wysłany.';

/** The sender for documents of one kind. It also tells whether a document is on its way. */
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

/**
 * Sends documents, and outlives their page: on a slow line players leave it, and come back to see how far the sending
 * is.
 */
@Service()
export class DocumentUploads {
  readonly of = {
    [DocumentsType.identity]: upload(),
    [DocumentsType.address]: upload(),
    [DocumentsType.payment]: upload(),
  };
}

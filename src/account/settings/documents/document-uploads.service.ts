import { type DestroyRef, Service } from '@angular/core';
import type { Command } from '../../../core/requests/command';
import { DocumentsType } from '../../../records/documents.model';
import { type Commands, type Result, type SendRules, commands } from '../../../session/commands';

const SENT = 'Dokument został poprawnie wysłany.';

/** Sends documents of one kind. `isSending` shows whether one is on its way. */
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
 * Uploads documents. It outlives their page: on a slow connection players leave it, and come back to see how far the
 * upload is.
 */
@Service()
export class DocumentUploads {
  readonly of = {
    [DocumentsType.identity]: upload(),
    [DocumentsType.address]: upload(),
    [DocumentsType.payment]: upload(),
  };
}

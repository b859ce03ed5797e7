import { type Signal, computed, inject } from '@angular/core';
import { type Observable, map } from 'rxjs';
import { SnackbarService } from '../../core/messages/snackbar.service';
import type { Command } from '../../core/requests/command';
import type { Reading } from '../../core/requests/loaded';
import type { Paged } from '../../records/paged.model';
import { commands } from '../../session/commands';

export interface ListChanges {
  /** The rows are about to change: a tap would reach another one. */
  readonly isBusy: Signal<boolean>;
  /** Sends a change of the list and reads it again, whatever has become of the change. */
  change(command: Command): Promise<void>;
}

/** Changes what stands in a list. `readNow` reads the page that is shown: it tells what became of a lost change. */
export function listChanges(
  list: Pick<Reading<unknown>, 'state' | 'again'>,
  rows: () => readonly unknown[] | undefined,
  readNow: () => Observable<Paged<unknown>>,
): ListChanges {
  const snackbar = inject(SnackbarService);
  const sender = commands();
  const isBusy = computed(() => sender.isSending() || list.state().state === 'loading');
  return {
    isBusy,
    async change(command) {
      if (isBusy()) return;
      const before = JSON.stringify(rows());
      const result = await sender.send(command, {
        lookUp: () => readNow().pipe(map(({ results }) => JSON.stringify(results) !== before || undefined)),
        always: () => list.again(),
      });
      if (result && result.state !== 'done') snackbar.show({ content: result.message });
    },
  };
}

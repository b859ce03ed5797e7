import { type Signal, computed, inject, signal } from '@angular/core';
import { type Observable, map } from 'rxjs';
import { SnackbarService } from '../../core/messages/snackbar.service';
import type { Command } from '../../core/requests/command';
import type { Reading } from '../../core/requests/loaded';
import type { GrantedBonus, QueuedBonus } from '../../records/bonuses.model';
import { commands } from '../../session/commands';
import { PlayerSession } from '../../session/player-session';
import { WalletService } from './wallet.service';

interface BonusChanges {
  /**
   * True while a bonus is being changed or the list is loading. The buttons are disabled then, because a tap could hit
   * the wrong bonus.
   */
  readonly isBusy: Signal<boolean>;
  /** Id of the bonus that is being changed. */
  readonly changing: Signal<number | undefined>;
  /** Moves a bonus up or down in the queue. */
  move(id: number, command: Command): void;
  /** Removes a bonus from the queue. */
  reject(id: number, command: Command): void;
  /** Cancels a granted bonus. */
  cancel(id: number, command: Command): void;
}

/** Changes the bonuses in a list. The list is reloaded after every change, even after a failed one. */
export function bonusChanges(list: Pick<Reading<unknown>, 'state'>): BonusChanges {
  const wallet = inject(WalletService);
  const snackbar = inject(SnackbarService);
  const session = inject(PlayerSession);
  const sender = commands();
  const changing = signal<number | undefined>(undefined);
  const isBusy = computed(() => changing() !== undefined || list.state().state === 'loading');

  const change = async (id: number, command: Command, checkOutcome?: () => Observable<boolean>) => {
    if (isBusy()) return;
    changing.set(id);
    const result = await sender.send(command, { checkOutcome });
    if (result && result.state !== 'done') snackbar.show({ content: result.message });
    session.reloadOpenPages();
    changing.set(undefined);
  };

  return {
    isBusy,
    changing,
    move: (id, command) => void change(id, command),
    reject(id, command) {
      const isOut = (queue: QueuedBonus[]) => !queue.some((bonus) => bonus.id === id && bonus.status !== 'C');
      void change(id, command, () => wallet.readWhole<QueuedBonus>('bonusQueue').pipe(map(isOut)));
    },
    cancel(id, command) {
      const isEnded = (all: GrantedBonus[]) => !all.some((bonus) => bonus.id === id && bonus.raw_status === 'A');
      void change(id, command, () => wallet.readWhole<GrantedBonus>('listBonuses').pipe(map(isEnded)));
    },
  };
}

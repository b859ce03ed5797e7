import { type Signal, computed, inject, signal } from '@angular/core';
import { firstValueFrom, map } from 'rxjs';
import { SnackbarService } from '../../core/messages/snackbar.service';
import type { Command } from '../../core/requests/command';
import type { Reading } from '../../core/requests/loaded';
import { environment } from '../../environments/environment';
import type { GrantedBonus, QueuedBonus } from '../../records/bonuses.model';
import { commands } from '../../session/commands';
import { type LookUp, becoming, earlier } from '../../session/look-ups';
import { PlayerSession } from '../../session/player-session';
import { ReorderDirection, WalletService } from './wallet.service';

const MISPLACED = 'Przez zerwane połączenie bonus mógł trafić na inne miejsce. Sprawdź kolejność.';

interface BonusChanges {
  /** The list of bonuses is about to change: a tap could reach another bonus than the one meant. */
  readonly isBusy: Signal<boolean>;
  /** The bonus whose buttons show that a change is under way. */
  readonly changing: Signal<number | undefined>;
  move(id: number, direction: ReorderDirection, reorder: (direction: ReorderDirection) => Command): void;
  /** Takes a bonus out of the queue. */
  reject(id: number, command: Command): void;
  /** Ends a granted bonus. */
  cancel(id: number, command: Command): void;
}

/** Changes what stands in a list of bonuses, and has it read again whatever has become of the change. */
export function bonusChanges(list: Pick<Reading<unknown>, 'state'>): BonusChanges {
  const wallet = inject(WalletService);
  const snackbar = inject(SnackbarService);
  const session = inject(PlayerSession);
  const sender = commands();
  const changing = signal<number | undefined>(undefined);
  const isBusy = computed(() => changing() !== undefined || list.state().state === 'loading');

  const change = (id: number, work: () => Promise<unknown>) => {
    if (isBusy()) return;
    changing.set(id);
    void work().finally(() => {
      // Has the list of bonuses and the sums of money beside it read again.
      session.tellUnseenChange();
      changing.set(undefined);
    });
  };
  const send = async (command: Command, rules: Partial<LookUp<unknown>>) => {
    const result = await sender.send(command, rules);
    if (result && result.state !== 'done') snackbar.show({ content: result.message });
    return result?.state === 'done';
  };
  const readQueue = () => wallet.readWhole<QueuedBonus>('bonusQueue').pipe(session.forThisPlayer());

  return {
    isBusy,
    changing,
    move: (id, direction, reorder) =>
      change(id, async () => {
        const { lookBefore, state: before } = earlier(readQueue);
        const places = async () => direction * placesMoved(id, await before(), await firstValueFrom(readQueue()));
        const isDone = await send(reorder(direction), { lookBefore, lookUp: async () => (await places()) > 0 });
        if (!isDone || environment.idempotencyKeys) return;
        // Without idempotency keys a browser may send the request twice. The bonus has then moved two places in the
        // queue, and one of them is taken back.
        if ((await places().catch(() => 1)) !== 2) return;
        const back = direction === ReorderDirection.TOP ? ReorderDirection.DOWN : ReorderDirection.TOP;
        const result = await sender.send(reorder(back), { notice: () => undefined });
        if (result && (await places().catch(() => 0)) !== 1) snackbar.show({ content: MISPLACED });
      }),
    reject(id, command) {
      const isOut = (queue: QueuedBonus[]) => !queue.some((bonus) => bonus.id === id && bonus.status !== 'C');
      const rules = becoming(() => readQueue().pipe(map(isOut)));
      change(id, () => send(command, rules));
    },
    cancel(id, command) {
      const isEnded = (all: GrantedBonus[]) => !all.some((bonus) => bonus.id === id && bonus.raw_status === 'A');
      const rules = becoming(() => wallet.readWhole<GrantedBonus>('listBonuses').pipe(map(isEnded)));
      change(id, () => send(command, rules));
    },
  };
}

/**
 * How many places a bonus has moved towards the queue's end. Only bonuses that are in the queue both times count:
 * others may have come or been applied meanwhile.
 */
function placesMoved(id: number, before: readonly QueuedBonus[], now: readonly QueuedBonus[]): number {
  const placeIn = (queue: readonly QueuedBonus[], other: readonly QueuedBonus[]) =>
    queue.filter((bonus) => other.some((one) => one.id === bonus.id)).findIndex((bonus) => bonus.id === id);
  return placeIn(now, before) - placeIn(before, now);
}

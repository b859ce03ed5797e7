import { DestroyRef, type Signal, inject, signal } from '@angular/core';
import { type Observable, catchError, defaultIfEmpty, firstValueFrom, map, of, switchMap } from 'rxjs';
import { SnackbarService } from '../../../core/messages/snackbar.service';
import { outcomeNow } from '../../../core/requests/command';
import { PlayerSession } from '../../../session/player-session';
import { ANSWER_FAILED, serverMessage } from '../../../ui/forms/server-messages';

export const UNKNOWN_CHANGE =
  'Nie wiemy, czy zmiana doszła do skutku. Zanim spróbujesz ponownie, sprawdź, co jest zapisane.';

/** What holds after a change was sent, in words for the player where it wasn't saved. */
export type Saved =
  | { readonly isSaved: true }
  | {
      readonly isSaved: false;
      readonly message: string;
      /** The server's own "no". */
      readonly refusal?: object;
      /** Nobody could say whether the server has acted. */
      readonly isUnknown?: boolean;
    };

export interface PageChanges {
  readonly isSending: Signal<boolean>;
  /**
   * Gives nothing when another change is still on its way, or when the page has been left: a failure then shows as a
   * snack. `lookUp` asks the server whether it has acted, for the case that its answer gets lost.
   */
  send(request: Observable<unknown>, lookUp: () => Observable<boolean>): Promise<Saved | undefined>;
}

/** Sends what the player changes on a page, one change at a time. Leaving the page stops none. */
export function pageChanges(): PageChanges {
  const page = inject(DestroyRef);
  const snackbar = inject(SnackbarService);
  const { player } = inject(PlayerSession);
  const isSending = signal(false);
  return {
    isSending: isSending.asReadonly(),
    async send(request, lookUp) {
      if (isSending()) return undefined;
      isSending.set(true);
      const sender = player();
      const result = await firstValueFrom(saved(request, lookUp));
      isSending.set(false);
      if (!page.destroyed) return result;
      if (!result.isSaved && player() === sender) snackbar.show({ content: result.message });
      return undefined;
    },
  };
}

function saved(request: Observable<unknown>, lookUp: () => Observable<boolean>): Observable<Saved> {
  const unknown: Saved = { isSaved: false, isUnknown: true, message: UNKNOWN_CHANGE };
  return request.pipe(
    outcomeNow({ isDone: isAnyAnswer }),
    switchMap((result): Observable<Saved> => {
      if (result.state === 'done') return of({ isSaved: true });
      if (result.state === 'refused')
        return of({ isSaved: false, refusal: result.refusal, message: serverMessage(result.refusal) ?? ANSWER_FAILED });
      return lookUp().pipe(
        map((isSaved): Saved => (isSaved ? { isSaved } : { isSaved, message: ANSWER_FAILED })),
        catchError(() => of(unknown)),
        defaultIfEmpty(unknown),
      );
    }),
  );
}

/** The server's answers to changes say nothing but that they are saved. */
const isAnyAnswer = (body: unknown): body is unknown => body !== undefined;

import { Service, inject } from '@angular/core';
import { type Observable, catchError, defaultIfEmpty, from, map, of, switchMap, tap } from 'rxjs';
import { type Outcome, outcomeNow } from '../../core/requests/command';
import { AuthorizationService } from '../../session/authorization.service';
import { type CompulsoryDialog, CompulsoryDialogs } from '../../session/compulsory-dialogs.service';

/** Sends what a player answers in a compulsory dialog. */
@Service()
export class CompulsoryAnswerService {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly compulsoryDialogs = inject(CompulsoryDialogs);

  /**
   * Tells whether the question is settled; its dialog has then left the queue. `isSettled` reads that from the answer and
   * gives undefined for a record that says nothing. When nobody knows, the server is asked whether it still wants to.
   */
  send<Answer>(
    dialog: CompulsoryDialog,
    request: Observable<Answer>,
    isSettled: (answer: Answer) => boolean | undefined = () => true,
  ): Observable<Outcome<boolean>> {
    return request.pipe(
      map(isSettled),
      outcomeNow<boolean>({ isDone: (settled): settled is boolean => settled !== undefined }),
      switchMap((result) => (result.state === 'unknown' ? this.lookUp(dialog) : of(result))),
      tap((result) => {
        if (result.state === 'done' && result.answer) this.compulsoryDialogs.settle(dialog);
      }),
    );
  }

  private lookUp(dialog: CompulsoryDialog): Observable<Outcome<boolean>> {
    const unknown = { state: 'unknown' } as const;
    const session = this.authorizationService;
    const question: Observable<unknown> =
      dialog === 'confirm-limits-modal' ? from(session.getBalance()) : session.getInfo();
    return question.pipe(
      map(() => (this.compulsoryDialogs.isDue(dialog) ? unknown : ({ state: 'done', answer: true } as const))),
      catchError(() => of(unknown)),
      defaultIfEmpty(unknown),
    );
  }
}

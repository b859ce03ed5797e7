import { Service, inject } from '@angular/core';
import { type Observable, catchError, defaultIfEmpty, from, map, of, switchMap, tap } from 'rxjs';
import { type Outcome, outcome } from '../../core/requests/command';
import { AuthorizationService } from '../../session/authorization.service';
import { type CompulsoryDialog, CompulsoryDialogs } from '../../session/compulsory-dialogs.service';

export const ANSWER_FAILED =
  'Operacja nie powiodła się, proszę spróbować później lub skontaktować się z Biurem Obsługi Klienta.';

/** Sends what a player answers in a compulsory dialog. */
@Service()
export class CompulsoryAnswerService {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly compulsoryDialogs = inject(CompulsoryDialogs);

  /**
   * Takes the dialog out of the queue when the server has taken the answer. When nobody knows, the server is asked whether
   * it still wants one: "done" then comes without the answer's own record.
   */
  send<Answer>(
    dialog: CompulsoryDialog,
    request: Observable<Answer>,
    isTaken: (answer: Answer) => boolean = () => true,
  ): Observable<Outcome<Answer | undefined>> {
    return request.pipe(
      outcome<Answer>({ isDone: (body): body is Answer => body !== undefined }),
      switchMap((result) => (result.state === 'unknown' ? this.lookUp(dialog) : of(result))),
      tap((result) => {
        if (result.state === 'done' && (result.answer === undefined || isTaken(result.answer)))
          this.compulsoryDialogs.settle(dialog);
      }),
    );
  }

  private lookUp(dialog: CompulsoryDialog): Observable<Outcome<undefined>> {
    const unknown = { state: 'unknown' } as const;
    const session = this.authorizationService;
    const question: Observable<unknown> =
      dialog === 'confirm-limits-modal' ? from(session.getBalance()) : session.getInfo();
    return question.pipe(
      map(() => (this.compulsoryDialogs.isDue(dialog) ? unknown : ({ state: 'done', answer: undefined } as const))),
      catchError(() => of(unknown)),
      defaultIfEmpty(unknown),
    );
  }
}

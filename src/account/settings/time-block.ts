import type { HttpErrorResponse } from '@angular/common/http';
import { Service, inject } from '@angular/core';
import { type Observable, catchError, first, map, of, switchMap, throwError } from 'rxjs';
import { CommonModalService } from '../../core/messages/common-modal.service';
import type { Command } from '../../core/requests/command';
import { HttpUserManagerService } from '../../core/requests/http-user-manager.service';
import { userApiUrls } from '../../core/requests/user-api-urls';
import { GetInfoStatus } from '../../records/account.enums';
import type { Commands, Result } from '../../session/commands';
import { PlayerSession } from '../../session/player-session';

/** Blocks the account for a break or a self-exclusion. */
@Service()
export class TimeBlock {
  private readonly http = inject(HttpUserManagerService);
  private readonly session = inject(PlayerSession);
  private readonly messages = inject(CommonModalService);

  async send(changes: Commands, block: Command): Promise<Result<unknown> | undefined> {
    // Blocking the account also ends the session. If the app notices the logout before the response to `block` arrives,
    // it ignores the response and loads the server's message with a separate request.
    const whenGone = this.session.changed$
      .pipe(
        first(),
        switchMap(() => this.readBlock().pipe(this.session.forThisPlayer())),
      )
      .subscribe({ next: (message) => message && this.messages.error({ message }, true), error: () => undefined });
    const { player } = this.session;
    const sender = player();
    const result = await changes.send(block, {
      checkOutcome: () => this.readBlock().pipe(map(Boolean)),
      // A failure is shown even if the player has left the page. Otherwise, he would believe that his account is
      // blocked.
      notice: (result) => (result.state === 'done' ? undefined : `Blokada konta: ${result.message}`),
    });
    if (player() === sender) whenGone.unsubscribe();
    return result;
  }

  /**
   * Emits the server's message about the block, or undefined if the account isn't blocked. An expired session doesn't
   * count as a block.
   */
  private readBlock(): Observable<string | undefined> {
    return this.http.get(userApiUrls.checkSessionUrl, { loadingBar: false }).pipe(
      map(() => undefined),
      catchError((failure: HttpErrorResponse) => {
        const said = failure.error as { status?: string; error_message?: string } | null;
        if (said?.status === GetInfoStatus.LOGOUT) return of(said.error_message);
        return said?.status === GetInfoStatus.NOT_LOGGED ? of(undefined) : throwError(() => failure);
      }),
    );
  }
}

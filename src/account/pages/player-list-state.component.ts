import { HttpErrorResponse } from '@angular/common/http';
import { Component, inject, input, output } from '@angular/core';
import type { Loaded } from '../../core/requests/loaded';
import { AuthorizationService } from '../../session/authorization.service';
import { LoginInvitationComponent } from '../../session/navigation/login-invitation.component';
import { serverMessage } from '../../ui/forms/server-messages';
import { LoadingStateComponent } from '../../ui/views/loading-state.component';

export const FOR_PLAYERS = 'Zaloguj się, aby zobaczyć swoje płatności';

/** Returns the message for a failed read. Guests are asked to log in, and players see the server's message. */
export function explainToGuests(): (error: unknown) => string | undefined {
  const { isLoggedIn } = inject(AuthorizationService);
  return (error) => {
    const status = error instanceof HttpErrorResponse && error.status;
    return status === 401 || (status === 403 && !isLoggedIn.value) ? FOR_PLAYERS : serverMessage(error);
  };
}

/**
 * Shows whether a player's list is loading, empty or failed. Guests get a login button, because trying again wouldn't
 * help them.
 */
@Component({
  selector: 'player-list-state',
  imports: [LoadingStateComponent, LoginInvitationComponent],
  template: `
    @let now = of();
    @if (now.state === 'failed' && now.reason === forPlayers) {
      <login-invitation>{{ forPlayers }}</login-invitation>
    } @else {
      <loading-state [of]="now" [isEmpty]="isEmpty()" (retry)="retry.emit()"><ng-content /></loading-state>
    }
  `,
})
export class PlayerListStateComponent {
  readonly of = input.required<Loaded<unknown>>();
  readonly isEmpty = input<boolean>();
  readonly retry = output<void>();
  protected readonly forPlayers = FOR_PLAYERS;
}

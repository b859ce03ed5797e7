import { Service, inject } from '@angular/core';
import { finalize, firstValueFrom } from 'rxjs';
import type { ClientRecord, OddsChangePolicy } from '../records/system-settings.model';
import { Command, type KeyHeader } from '../core/requests/command';
import { BaseService } from '../core/sportsbook/base.service';
import { PlayerSession } from './player-session';

/**
 * What the sportsbook knows of the logged-in player, such as his rule for changed odds. Forgotten when another player
 * comes or a new rule is saved.
 */
@Service()
export class ClientService extends BaseService {
  private readonly session = inject(PlayerSession);
  private held?: ClientRecord;
  /** Increased whenever `held` is cleared: an answer that was requested before that is out of date. */
  private version = 0;

  constructor() {
    super();
    this.url += '_v1/clients/me';
    this.session.changed$.subscribe(() => this.forget());
  }

  async getClient(force = false): Promise<ClientRecord> {
    if (force) this.forget();
    if (this.held) return this.held;
    const version = this.version;
    const answer = this.http.get<ClientRecord>(this.url, { withCredentials: true }).pipe(this.session.forThisPlayer());
    const record = await firstValueFrom(answer).catch((error: unknown) => this.handleError(error));
    if (version === this.version) this.held = record;
    return record;
  }

  setOddsChange(value: OddsChangePolicy): Command {
    const put = this.putAsCommand(this.url, { oddsChange: value, id: 'me' });
    // `held` is cleared even when no answer comes: the new rule for changed odds may have been saved all the same.
    const request = (key: KeyHeader) => put.request(key).pipe(finalize(() => this.forget()));
    // The new rule for changed odds is sent only once: during a retry the betslip would show one rule and place bets by
    // another.
    return new Command(request, { isSentOnce: true });
  }

  private forget(): void {
    this.held = undefined;
    this.version++;
  }
}

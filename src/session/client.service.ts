import { Service, inject } from '@angular/core';
import { finalize, firstValueFrom } from 'rxjs';
import type { ClientRecord, OddsChangePolicy } from '../records/system-settings.model';
import { Command, type KeyHeader } from '../core/requests/command';
import { BaseService } from '../core/sportsbook/base.service';
import { PlayerSession } from './player-session';

/** Reads and caches the sportsbook's data about the logged-in player, such as which changes of odds he accepts. */
@Service()
export class ClientService extends BaseService {
  private readonly session = inject(PlayerSession);
  private held?: ClientRecord;
  /** Increased whenever `held` is cleared, so that responses to earlier requests aren't cached. */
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
    // The cached record is dropped even if no response arrives: the server may have saved the new setting all the same.
    const request = (key: KeyHeader) => put.request(key).pipe(finalize(() => this.forget()));
    // This command isn't retried. During the retries, the betslip would already show the new odds policy, but the
    // sportsbook would still apply the old one.
    return new Command(request, { isSentOnce: true });
  }

  private forget(): void {
    this.held = undefined;
    this.version++;
  }
}

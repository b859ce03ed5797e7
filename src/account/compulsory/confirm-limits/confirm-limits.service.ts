import { Service, inject } from '@angular/core';
import { environment } from '../../../environments/environment';
import type { Command } from '../../../core/requests/command';
import { HttpUserManagerService } from '../../../core/requests/http-user-manager.service';

const CONFIRM_LIMIT = `${environment.gatewaysUrl.walletApi}api/user/confirm-limit/`;

@Service()
export class ConfirmLimitsService {
  private readonly http = inject(HttpUserManagerService);

  /**
   * `confirm` contains the ids of the raised limits that the player confirms, `cancel` the ids of those that he
   * rejects.
   */
  confirmLimits(confirm: readonly (string | number)[], cancel: readonly (string | number)[]): Command {
    const json = JSON.stringify({ confirm: confirm.map(Number), cancel: cancel.map(Number) });
    return this.http.post(CONFIRM_LIMIT, this.http.createUrlEncoding({ json }));
  }
}

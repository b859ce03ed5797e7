import { Service, inject } from '@angular/core';
import { RedirectUrlService } from '../../core/page/redirect-url.service';
import { HrefService } from './href.service';

/** The phone's page never leaves for another address: `HrefService` decides where such an address opens. */
@Service()
export class MobileRedirectUrlService extends RedirectUrlService {
  private readonly hrefService = inject(HrefService);

  override redirectUrl(url: string): void {
    this.hrefService.openUrl(url);
  }
}

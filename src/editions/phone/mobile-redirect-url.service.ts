import { Service, inject } from '@angular/core';
import { RedirectUrlService } from '../../core/page/redirect-url.service';
import { HrefService } from './href.service';

/** On the phone the app's page is never replaced by another site: `HrefService` decides where that site opens. */
@Service()
export class MobileRedirectUrlService extends RedirectUrlService {
  private readonly hrefService = inject(HrefService);

  override redirectUrl(url: string): void {
    this.hrefService.openUrl(url);
  }
}

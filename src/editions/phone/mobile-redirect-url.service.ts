import { Service, inject } from '@angular/core';
import { RedirectUrlService } from '../../core/page/redirect-url.service';
import { HrefService } from './href.service';

/** On the phone, another site must never replace the app's page. So `HrefService` decides where the site opens. */
@Service()
export class MobileRedirectUrlService extends RedirectUrlService {
  private readonly hrefService = inject(HrefService);

  override redirectUrl(url: string): void {
    this.hrefService.openUrl(url);
  }
}

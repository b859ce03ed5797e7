import { Service } from '@angular/core';
import { config } from '../../environments/config';
import { AppType } from '../../records/app.enums';

@Service()
export class AppTypeService {
  readonly appType: AppType = config.app;

  /** First part of the names of content documents. */
  get appTypeForCmsJson(): string {
    const kind = config.customEnvironment?.overrideCmsAppType ?? this.appType;
    if (kind.includes('mobile')) return 'mobile';
    return kind === AppType.tv ? AppType.web : kind;
  }
}

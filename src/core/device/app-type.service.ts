import { Service } from '@angular/core';
import { config } from '../../environments/config';
import { AppType } from '../../records/app.enums';

@Service()
export class AppTypeService {
  readonly appType: AppType = config.app;

  /** First word in the names of this edition's content documents, such as "mobile" in "mobile-menu.json". */
  get appTypeForCmsJson(): string {
    const kind = config.customEnvironment?.overrideCmsAppType ?? this.appType;
    if (kind.includes('mobile')) return 'mobile';
    return kind === AppType.tv ? AppType.web : kind;
  }
}

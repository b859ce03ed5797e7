import { config } from '../../environments/config';
import { environment } from '../../environments/environment';
import { AppType } from '../../records/app.enums';

/** Whether this page is shown on a terminal's top display. */
export const isTopDisplay = (): boolean =>
  config.app === AppType.terminal && `${location.pathname}/`.includes(environment.terminal.topDisplayUrl);

import { config } from '../../environments/config';
import { environment } from '../../environments/environment';
import { AppType } from '../../records/app.enums';

/**
 * Whether this window is a terminal's top display. Its address says so, and doesn't change while the window is open.
 */
export const isTopDisplay = (): boolean =>
  config.app === AppType.terminal && `${location.pathname}/`.includes(environment.terminal.topDisplayUrl);

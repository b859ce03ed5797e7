import { config } from '../../environments/config';
import { environment } from '../../environments/environment';
import { AppType } from '../../records/app.enums';

/** Whether this window is the screen above a terminal. Its address tells, and stays the same as long as it is open. */
export const isTopDisplay = (): boolean =>
  config.app === AppType.terminal && `${location.pathname}/`.includes(environment.terminal.topDisplayUrl);

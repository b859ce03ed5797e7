import { config } from '../../environments/config';
import { environment } from '../../environments/environment';
import { AppType } from '../../records/app.enums';

/** Whether this window is the screen above a terminal. It is opened there by its address, and stays what it is. */
export const isUpperDisplay = (): boolean =>
  config.app === AppType.terminal && `${location.pathname}/`.includes(environment.terminal.topDisplayUrl);

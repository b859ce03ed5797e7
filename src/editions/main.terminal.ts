import { isTopDisplay } from '../core/device/top-display';
import { awaitConstants } from '../native/terminal-host';

/** A terminal's two displays load the same package, and each starts only its own part. */
void awaitConstants().then(async () => {
  if (isTopDisplay()) (await import('./display/top-display')).startTopDisplay();
  else await import('./main');
});

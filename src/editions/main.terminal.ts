import { isTopDisplay } from '../core/device/top-display';

/** A terminal's two displays open the same package, and each starts only what is its own. */
if (isTopDisplay()) void import('./display/top-display').then((m) => m.startTopDisplay());
else void import('./main');

import { isTopDisplay } from '../core/device/top-display';

/** A terminal's two displays load the same package, and each starts only its own part. */
if (isTopDisplay()) void import('./display/top-display').then((m) => m.startTopDisplay());
else void import('./main');

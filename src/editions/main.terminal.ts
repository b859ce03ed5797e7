import { isUpperDisplay } from '../core/device/upper-display';

/** A terminal's two displays open the same package, and each starts only what is its own. */
if (isUpperDisplay()) void import('./display/upper-display').then((m) => m.startUpperDisplay());
else void import('./main');

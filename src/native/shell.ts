import { imitateBridge } from './imitation';

/** In a browser, the phone's shell is imitated. In the phone package, `shell.phone.ts` replaces this file. */
export const prepareShell = imitateBridge;

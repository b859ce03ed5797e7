import { imitateBridge } from './imitation';

/** Browser builds imitate the shell; the phone package puts `shell.phone.ts` in this file's place. */
export const prepareShell = imitateBridge;

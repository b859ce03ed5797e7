import { InjectionToken, type Type } from '@angular/core';

/** What an edition shows in the header in place of the player's balance and login button. */
export const HeaderAccount = new InjectionToken<Type<unknown> | null>('header account', { factory: () => null });

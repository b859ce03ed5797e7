import { InjectionToken, type Type } from '@angular/core';

/** The component that an edition shows in the header instead of the player's balance and login button. */
export const HeaderAccount = new InjectionToken<Type<unknown> | null>('header account', { factory: () => null });

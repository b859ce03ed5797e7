import { Directive, ElementRef, HostAttributeToken, inject } from '@angular/core';
import { config } from '../../environments/config';
import { AppType } from '../../records/app.enums';

/**
 * A frame with somebody else's page; `appGuestFrame="game"` is one with a game. The framework refuses to bind such
 * attributes, which must be there before the address.
 */
@Directive({ selector: 'iframe[appGuestFrame]' })
export class GuestFrameDirective {
  constructor() {
    const frame = inject<ElementRef<HTMLIFrameElement>>(ElementRef).nativeElement;
    const isGame = inject(new HostAttributeToken('appGuestFrame')) === 'game';
    // Its links lead nobody away from a terminal. The on-screen keyboard knows a page by its origin.
    if (config.app === AppType.terminal) frame.setAttribute('sandbox', 'allow-scripts allow-same-origin allow-forms');
    // For every host: the address sends the frame on to the provider's. Nothing leads out of a full screen at a terminal.
    else if (isGame && config.app === AppType.web) frame.setAttribute('allow', 'autoplay *; fullscreen *');
    // The phone's page has the origin "null", which any page can take on in a frame of its own: the player's cookies would
    // go along. The game's address brings his login.
    else if (isGame) frame.setAttribute('credentialless', '');
  }
}

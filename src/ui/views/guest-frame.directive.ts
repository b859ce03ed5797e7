import { Directive, ElementRef, HostAttributeToken, inject } from '@angular/core';
import { config } from '../../environments/config';
import { AppType } from '../../records/app.enums';

/**
 * A frame with an external page; `appGuestFrame="game"` marks one with a game. What the page may do is set here, before
 * its address: the framework refuses to bind such attributes.
 */
@Directive({ selector: 'iframe[appGuestFrame]' })
export class GuestFrameDirective {
  constructor() {
    const frame = inject<ElementRef<HTMLIFrameElement>>(ElementRef).nativeElement;
    const isGame = inject(new HostAttributeToken('appGuestFrame')) === 'game';
    // No link in the framed page may lead away from the terminal. The page keeps its origin, by which the on-screen
    // keyboard recognises it.
    if (config.app === AppType.terminal) frame.setAttribute('sandbox', 'allow-scripts allow-same-origin allow-forms');
    // Sound and full screen are allowed for every site, as a game's address redirects the frame to its provider's site.
    // Terminals don't allow them: there is no way out of full screen there.
    else if (isGame && config.app === AppType.web) frame.setAttribute('allow', 'autoplay *; fullscreen *');
    // On the phone, a game's frame is loaded without the player's cookies. The services accept them from the phone app
    // by its origin "null", and a game could open a frame with that origin, too. The game doesn't need them, as its
    // address contains the login.
    else if (isGame) frame.setAttribute('credentialless', '');
  }
}

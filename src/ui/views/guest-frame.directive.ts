import { Directive, ElementRef, HostAttributeToken, inject } from '@angular/core';
import { config } from '../../environments/config';
import { AppType } from '../../records/app.enums';

/**
 * A frame with somebody else's page; `appGuestFrame="game"` is one with a game. What the page may do is set here,
 * before its address: the framework refuses to bind such attributes.
 */
@Directive({ selector: 'iframe[appGuestFrame]' })
export class GuestFrameDirective {
  constructor() {
    const frame = inject<ElementRef<HTMLIFrameElement>>(ElementRef).nativeElement;
    const isGame = inject(new HostAttributeToken('appGuestFrame')) === 'game';
    // No link in the framed page may lead away from the terminal. The page keeps its origin, by which the on-screen
    // keyboard knows it.
    if (config.app === AppType.terminal) frame.setAttribute('sandbox', 'allow-scripts allow-same-origin allow-forms');
    // Sound and full screen are allowed to every site, as a game's address leads the frame on to its provider's site.
    // Not at terminals: nothing leads out of a full screen there.
    else if (isGame && config.app === AppType.web) frame.setAttribute('allow', 'autoplay *; fullscreen *');
    // On the phone a game's frame sends none of the player's cookies. The services accept them from the phone app by
    // its origin "null", and a game could open a frame with that origin, too. The game's address holds the login.
    else if (isGame) frame.setAttribute('credentialless', '');
  }
}

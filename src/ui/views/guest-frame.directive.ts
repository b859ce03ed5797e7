import { Directive, ElementRef, HostAttributeToken, inject } from '@angular/core';
import { config } from '../../environments/config';
import { AppType } from '../../records/app.enums';

/**
 * Controls what an external page may do inside an iframe, for example whether a game may play sound. A directive is
 * needed because Angular forbids template bindings for attributes such as `sandbox`.
 */
@Directive({ selector: 'iframe[appGuestFrame]' })
export class GuestFrameDirective {
  constructor() {
    const frame = inject<ElementRef<HTMLIFrameElement>>(ElementRef).nativeElement;
    const isGame = inject(new HostAttributeToken('appGuestFrame')) === 'game';
    // On a terminal, no link in the iframe may replace the app. The external page keeps its origin
    // (`allow-same-origin`), because the on-screen keyboard checks that origin.
    if (config.app === AppType.terminal) frame.setAttribute('sandbox', 'allow-scripts allow-same-origin allow-forms');
    // Games on the web may play sound and use the full screen. This is allowed for every site (`*`), because a game's
    // address redirects to its provider's site. Terminals must not allow it, because nobody could leave the full screen
    // there.
    else if (isGame && config.app === AppType.web) frame.setAttribute('allow', 'autoplay *; fullscreen *');
    // On the phone, games are loaded without the player's cookies. Otherwise, a game could send requests in the
    // player's name, because it can imitate the phone app's origin.
    else if (isGame) frame.setAttribute('credentialless', '');
  }
}

import { Directive, ElementRef, inject } from '@angular/core';
import { config } from '../../environments/config';
import { AppType } from '../../records/app.enums';

/**
 * A frame with somebody else's page. Its links lead nobody away from a terminal. The framework refuses to bind such
 * attributes, which must be there before the address.
 */
@Directive({ selector: 'iframe[appGuestFrame]' })
export class GuestFrameDirective {
  constructor() {
    const frame = inject<ElementRef<HTMLIFrameElement>>(ElementRef).nativeElement;
    if (config.app === AppType.terminal) frame.setAttribute('sandbox', 'allow-scripts allow-same-origin allow-forms');
  }
}

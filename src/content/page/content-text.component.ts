import { Component, ViewEncapsulation, input } from '@angular/core';
import { HtmlPipe } from '../../ui/pipes/html.pipe';

/** A text that the operator has written, with the app's own typography. */
@Component({
  selector: 'content-text',
  imports: [HtmlPipe],
  template: `<div translate="yes" [innerHTML]="text() | html: (hasOwnLook() ? 'free' : 'strict')"></div>`,
  styleUrl: './content-text.component.css',
  // The text's elements aren't this component's.
  encapsulation: ViewEncapsulation.None,
})
export class ContentTextComponent {
  readonly text = input<string>();
  /** Inline styles and framed pages stay. */
  readonly hasOwnLook = input(false);
}

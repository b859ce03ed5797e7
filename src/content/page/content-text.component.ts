import { Component, DOCUMENT, ViewEncapsulation, inject, input } from '@angular/core';
import { HtmlPipe } from '../../ui/pipes/html.pipe';

/** Shows a text from the operator in the app's typography. */
@Component({
  selector: 'content-text',
  imports: [HtmlPipe],
  template: `<div translate="yes" [innerHTML]="text() | html: (hasOwnLook() ? 'free' : 'strict')"></div>`,
  styleUrl: './content-text.component.css',
  // The styles must also apply to the elements in the operator's text, which aren't part of this template.
  encapsulation: ViewEncapsulation.None,
  host: { '(click)': 'follow($event)' },
})
export class ContentTextComponent {
  readonly text = input<string>();
  /** Whether the text keeps its inline styles and iframes. */
  readonly hasOwnLook = input(false);
  private readonly document = inject(DOCUMENT);

  /**
   * Scrolls to the target of a link within the text. The browser would open another page instead, because it resolves
   * such links against the app's `<base>` address.
   */
  protected follow(event: Event): void {
    const link = event.target instanceof Element && event.target.closest('a[href^="#"]');
    if (!link) return;
    event.preventDefault();
    this.document.getElementById(decodeURIComponent(link.getAttribute('href')!.slice(1)))?.scrollIntoView();
  }
}

import { Component, DOCUMENT, ViewEncapsulation, inject, input } from '@angular/core';
import { HtmlPipe } from '../../ui/pipes/html.pipe';

/** A text that the operator has written, with the app's own typography. */
@Component({
  selector: 'content-text',
  imports: [HtmlPipe],
  template: `<div translate="yes" [innerHTML]="text() | html: (hasOwnLook() ? 'free' : 'strict')"></div>`,
  styleUrl: './content-text.component.css',
  // The styles must apply to the operator's text, too, whose elements aren't in this template.
  encapsulation: ViewEncapsulation.None,
  host: { '(click)': 'follow($event)' },
})
export class ContentTextComponent {
  readonly text = input<string>();
  /** The text keeps its inline styles and framed pages. */
  readonly hasOwnLook = input(false);
  private readonly document = inject(DOCUMENT);

  /**
   * Scrolls to the target of a link within the text. By itself the browser would open another page, as the app has a
   * base address.
   */
  protected follow(event: Event): void {
    const link = event.target instanceof Element && event.target.closest('a[href^="#"]');
    if (!link) return;
    event.preventDefault();
    this.document.getElementById(decodeURIComponent(link.getAttribute('href')!.slice(1)))?.scrollIntoView();
  }
}

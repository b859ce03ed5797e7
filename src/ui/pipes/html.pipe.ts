import { Pipe, type PipeTransform, inject, signal } from '@angular/core';
import { DomSanitizer, type SafeHtml } from '@angular/platform-browser';

type Clean = (markup: string) => string;

/** A form among the operator's texts could ask for the player's password in the app's name. */
const FORM_PARTS = ['form', 'input', 'button', 'select', 'option', 'optgroup', 'datalist', 'textarea', 'fieldset'];

/** The cleaner, loaded when the first markup is to be shown: most screens show none. */
const cleaner = signal<Clean | undefined>(undefined);
let loading: Promise<void> | undefined;
const loadCleaner = () =>
  (loading ??= import('dompurify').then(
    ({ default: purify }) => cleaner.set((markup) => purify.sanitize(markup, { FORBID_TAGS: FORM_PARTS })),
    () => (loading = undefined),
  ));

/**
 * Texts of the content service as markup, for `innerHTML`. Scripts, event attributes, script addresses and forms are
 * taken out; tags, classes and inline styles stay. Impure, because the cleaner may arrive after the text.
 */
@Pipe({ name: 'html', pure: false })
export class HtmlPipe implements PipeTransform {
  private readonly sanitizer = inject(DomSanitizer);
  private text?: string;
  private shown: SafeHtml = '';

  transform(text: string | null | undefined): SafeHtml {
    if (!text || !/[<&]/.test(text)) return text ?? '';
    const clean = cleaner();
    if (!clean) void loadCleaner();
    else if (this.text !== text) {
      this.text = text;
      this.shown = this.sanitizer.bypassSecurityTrustHtml(clean(text));
    }
    return this.text === text ? this.shown : '';
  }
}

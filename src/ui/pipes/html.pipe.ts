import { Pipe, type PipeTransform, inject, signal } from '@angular/core';
import { DomSanitizer, type SafeHtml } from '@angular/platform-browser';
import type { Config, DOMPurify } from 'dompurify';
import { isWebPage } from '../../core/page/web-address';
import { withOwnSheets } from './own-sheets';

/** A form among the operator's texts could ask for the player's password in the app's name. */
const FORM_PARTS = ['form', 'input', 'button', 'select', 'option', 'optgroup', 'datalist', 'textarea', 'fieldset'];
/** Classes that would make an outside text look like a part of the app. */
const OWN_CLASS = /^(qv|cdk|mat|mdc|snack)-/;
/** Marks links that stay inside the app. */
const LINK_MARK = 'mobilepreventopenlink';

const rules = {
  /**
   * Keeps the operator's styling of a text, and framed pages. Style sheets are removed here, too: `withOwnSheets` puts
   * them back, limited to the text.
   */
  free: {
    FORBID_TAGS: [...FORM_PARTS, 'style'],
    ADD_TAGS: ['iframe'],
    ADD_ATTR: [LINK_MARK, 'allowfullscreen', 'frameborder', 'scrolling'],
  },
  /** Removes the text's own styling, with which it could look like one of the app's dialogs. */
  strict: { FORBID_TAGS: [...FORM_PARTS, 'style'], FORBID_ATTR: ['style', 'class'], ADD_ATTR: [LINK_MARK] },
} satisfies Record<string, Config>;
type Form = keyof typeof rules;
type Clean = (markup: string, form: Form) => string;

/** The function that cleans markup. It is loaded when the first markup must be shown, as most screens show none. */
const cleaner = signal<Clean | undefined>(undefined);
let loading: Promise<unknown> | undefined;
/**
 * Milliseconds until the cleaner is loaded again after a failure. Texts with markup aren't shown until it has loaded.
 */
const SECOND_TRY = 3000;
/**
 * Loads the code that cleans markup. The promise never fails, as pages that consist only of the operator's texts wait
 * for it.
 */
export const loadCleaner = (): Promise<unknown> =>
  (loading ??= import('dompurify').then(
    ({ default: purify }) => cleaner.set(cleanWith(purify)),
    () =>
      setTimeout(() => {
        loading = undefined;
        void loadCleaner();
      }, SECOND_TRY),
  ));

/** Whether a link leads to another site, which must not open in place of the app. */
const isOutside = ({ protocol, origin }: HTMLAnchorElement): boolean =>
  /^https?:$/.test(protocol) && origin !== location.origin;

function cleanWith(purify: DOMPurify): Clean {
  purify.addHook('afterSanitizeAttributes', (element) => {
    if (element.tagName === 'IFRAME' && !isWebPage(element.getAttribute('src'))) element.remove();
    if (element instanceof HTMLAnchorElement && isOutside(element)) {
      element.target = '_blank';
      element.rel = 'noopener';
    }
    element.classList.remove(...[...element.classList].filter((name) => OWN_CLASS.test(name)));
  });
  return (markup, form) => {
    const cleaned = purify.sanitize(markup, rules[form]);
    return form === 'free' ? withOwnSheets(cleaned, markup) : cleaned;
  };
}

/**
 * Makes the content service's markup safe for `innerHTML`: scripts, event attributes, script addresses and form fields
 * are removed. The form `strict` also removes the text's own styling. The form `free` keeps classes, inline styles,
 * frames with a web address, and style sheets, which are limited to the text itself. The element around such a text
 * must have `contain: content`, so that nothing in the text can cover the app. The pipe is impure, because the cleaner
 * may load after the text.
 */
@Pipe({ name: 'html', pure: false })
export class HtmlPipe implements PipeTransform {
  private readonly sanitizer = inject(DomSanitizer);
  private text?: string;
  private shown: SafeHtml = '';

  transform(text: string | null | undefined, form: Form = 'strict'): SafeHtml {
    if (!text || !/[<&]/.test(text)) return text ?? '';
    const clean = cleaner();
    if (!clean) void loadCleaner();
    else if (this.text !== text) {
      this.text = text;
      this.shown = this.sanitizer.bypassSecurityTrustHtml(clean(text, form));
    }
    return this.text === text ? this.shown : '';
  }
}

import { Pipe, type PipeTransform, inject, signal } from '@angular/core';
import { DomSanitizer, type SafeHtml } from '@angular/platform-browser';
import type { Config, DOMPurify } from 'dompurify';
import { isWebPage } from '../../core/page/web-address';
import { withOwnSheets } from './own-sheets';

/** A form among the operator's texts could ask for the player's password in the app's name. */
const FORM_PARTS = ['form', 'input', 'button', 'select', 'option', 'optgroup', 'datalist', 'textarea', 'fieldset'];
/** Classes that would dress an outside text up as a part of the app. */
const OWN_CLASS = /^(qv|cdk|mat|mdc|snack)-/;
/** Marks links that stay inside the app. */
const LINK_MARK = 'mobilepreventopenlink';

const rules = {
  /**
   * Keeps the look that the operator gave a text, and framed pages. Style sheets are taken out here, too:
   * `withOwnSheets` puts them back, limited to the text.
   */
  free: {
    FORBID_TAGS: [...FORM_PARTS, 'style'],
    ADD_TAGS: ['iframe'],
    ADD_ATTR: [LINK_MARK, 'allowfullscreen', 'frameborder', 'scrolling'],
  },
  /** Takes the text's own look away: with it a text could pass for a dialog of the app's own. */
  strict: { FORBID_TAGS: [...FORM_PARTS, 'style'], FORBID_ATTR: ['style', 'class'], ADD_ATTR: [LINK_MARK] },
} satisfies Record<string, Config>;
type Form = keyof typeof rules;
type Clean = (markup: string, form: Form) => string;

/** The cleaner, loaded when the first markup is to be shown: most screens show none. */
const cleaner = signal<Clean | undefined>(undefined);
let loading: Promise<unknown> | undefined;
/**
 * Milliseconds until the cleaner is loaded again after a failure. Texts with markup aren't shown before it is there.
 */
const SECOND_TRY = 3000;
/**
 * Loads the code that cleans markup. The promise never fails, as pages of nothing but the operator's texts wait for it.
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

/** Whether a link leads to another site, which must not take the app's place. */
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
 * are taken out. The form `strict` takes out the text's own look, too. The form `free` keeps classes, inline styles,
 * style sheets for the text itself and frames with a web address; the box around such a text says `contain: content`,
 * so that nothing in it can lie over the app. The pipe is impure, because the cleaner may arrive after the text.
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

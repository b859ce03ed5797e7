import { Pipe, type PipeTransform, inject, signal } from '@angular/core';
import { DomSanitizer, type SafeHtml } from '@angular/platform-browser';
import type { Config, DOMPurify } from 'dompurify';
import { isWebPage } from '../../core/page/web-address';
import { withOwnSheets } from './own-sheets';

/**
 * Elements that are removed from texts. With a form, a text could ask for the player's password as if it were part of
 * the app.
 */
const FORM_PARTS = ['form', 'input', 'button', 'select', 'option', 'optgroup', 'datalist', 'textarea', 'fieldset'];
/**
 * The app's own class names. They are removed from the operator's texts, so that no text can look like a part of the
 * app.
 */
const OWN_CLASS = /^(qv|cdk|mat|mdc|snack)-/;
/** Attribute of links that stay inside the app. */
const LINK_MARK = 'mobilepreventopenlink';

const rules = {
  /** Keeps inline styles, class names and iframes. */
  free: {
    // A `<style>` element in the operator's text would style the whole page, so the element is removed. `withOwnSheets`
    // puts its rules back, limited to the text.
    FORBID_TAGS: [...FORM_PARTS, 'style'],
    ADD_TAGS: ['iframe'],
    ADD_ATTR: [LINK_MARK, 'allowfullscreen', 'frameborder', 'scrolling'],
  },
  /** Also removes the text's own styling, which could imitate one of the app's dialogs. */
  strict: { FORBID_TAGS: [...FORM_PARTS, 'style'], FORBID_ATTR: ['style', 'class'], ADD_ATTR: [LINK_MARK] },
} satisfies Record<string, Config>;
type Form = keyof typeof rules;
type Clean = (markup: string, form: Form) => string;

/** Sanitizes HTML. This code is loaded only when it is needed, because most pages don't need it. */
const cleaner = signal<Clean | undefined>(undefined);
let loading: Promise<unknown> | undefined;
/**
 * In ms: the pause after a failed attempt to load the HTML sanitizer. Until it has loaded, texts with markup aren't
 * shown.
 */
const SECOND_TRY = 3000;
/**
 * Loads the HTML sanitizer. Some pages wait for this promise before they open, so it resolves even if the sanitizer
 * couldn't be loaded.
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

/** Whether a link leads to another site. Such links open in a new tab, so that the app stays open. */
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
 * Removes scripts and other dangerous parts from a text's HTML. If the text keeps its own styles (`html: 'free'`), the
 * element around the text needs `contain: content`, so that the text can't cover the whole app.
 */
@Pipe({ name: 'html', pure: false })
export class HtmlPipe implements PipeTransform {
  private readonly sanitizer = inject(DomSanitizer);
  private text?: string;
  private shown: SafeHtml = '';

  transform(text: string | null | undefined, form: Form = 'strict'): SafeHtml {
    if (!text || !/[<&]/.test(text)) return text ?? '';
    // The sanitizing library is loaded on demand. The pipe is impure, so that it runs again when the library has
    // loaded.
    const clean = cleaner();
    if (!clean) void loadCleaner();
    else if (this.text !== text) {
      this.text = text;
      this.shown = this.sanitizer.bypassSecurityTrustHtml(clean(text, form));
    }
    return this.text === text ? this.shown : '';
  }
}

/**
 * Puts the style sheets of the original text back into its cleaned markup, each limited to this markup. Browsers that
 * can't limit them get none.
 *
 * The sheets apply to an extra element around the markup. If they applied to the element on the page that contains the
 * text, a rule for `:scope` could remove its `contain`.
 */
export function withOwnSheets(cleaned: string, text: string): string {
  if (!('CSSScopeRule' in globalThis)) return cleaned;
  const source = document.createElement('template');
  source.innerHTML = text;
  const sheets = [...source.content.querySelectorAll('style')].map(scoped).join('');
  return sheets ? `<div>${sheets}${cleaned}</div>` : cleaned;
}

function scoped({ textContent, media }: HTMLStyleElement): string {
  // The rules as the browser has parsed them, not as they were written: a stray brace would end the scope.
  const sheet = parse(textContent, media);
  dropPageWide(sheet);
  if (!sheet.cssRules.length) return '';
  const rules = [...sheet.cssRules].map(({ cssText }) => cssText).join('\n');
  // A quoted text that contains "</style>" could end the element.
  const css = `@scope { @media ${sheet.media.mediaText || 'all'} {\n${rules}\n} }`.replaceAll('</', '<\\/');
  // The browser returns a value with an open bracket or quote as it was written, and such a value may swallow braces.
  // In that case the whole sheet is left out.
  return parse(css).cssRules.length === 1 ? `<style>${css}</style>` : '';
}

/** Reads a style sheet; `@import` is left out. */
function parse(css: string, media = ''): CSSStyleSheet {
  const sheet = new CSSStyleSheet({ media });
  sheet.replaceSync(css);
  return sheet;
}

/** Removes fonts, animations, layers and the like: they apply to the whole page, wherever they are declared. */
function dropPageWide(group: CSSStyleSheet | CSSGroupingRule): void {
  for (const [place, rule] of [...[...group.cssRules].entries()].reverse()) {
    if (rule instanceof CSSStyleRule || rule instanceof CSSConditionRule) dropPageWide(rule);
    else group.deleteRule(place);
  }
}

/**
 * Cleaned markup together with the style sheets of the text that it came from, each held to that markup alone. A browser
 * that can't hold them gets none.
 *
 * They get an element of their own to rule. Were that the box around the text, `:scope` could take away its `contain`.
 */
export function withOwnSheets(cleaned: string, text: string): string {
  if (!('CSSScopeRule' in globalThis)) return cleaned;
  const source = document.createElement('template');
  source.innerHTML = text;
  const sheets = [...source.content.querySelectorAll('style')].map(scoped).join('');
  return sheets ? `<div>${sheets}${cleaned}</div>` : cleaned;
}

function scoped({ textContent, media }: HTMLStyleElement): string {
  // The rules as the browser has understood them, not as they were written: a stray brace would end the scope.
  const sheet = parse(textContent, media);
  dropPageWide(sheet);
  if (!sheet.cssRules.length) return '';
  const rules = [...sheet.cssRules].map(({ cssText }) => cssText).join('\n');
  // A quoted text could end the element.
  const css = `@scope { @media ${sheet.media.mediaText || 'all'} {\n${rules}\n} }`.replaceAll('</', '<\\/');
  // A value that was never closed is written back as it came, and may swallow braces.
  return parse(css).cssRules.length === 1 ? `<style>${css}</style>` : '';
}

/** `@import` is left out. */
function parse(css: string, media = ''): CSSStyleSheet {
  const sheet = new CSSStyleSheet({ media });
  sheet.replaceSync(css);
  return sheet;
}

/** Fonts, animations, layers and the like are known to the whole page, wherever they stand. */
function dropPageWide(group: CSSStyleSheet | CSSGroupingRule): void {
  for (const [place, rule] of [...[...group.cssRules].entries()].reverse()) {
    if (rule instanceof CSSStyleRule || rule instanceof CSSConditionRule) dropPageWide(rule);
    else group.deleteRule(place);
  }
}

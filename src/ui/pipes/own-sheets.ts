/**
 * Gives cleaned markup the style sheets back that its text came with, each limited to this markup. A browser that can't
 * limit them gets none.
 *
 * The sheets apply to an element of their own around the markup. If they applied to the text's box on the page, a rule
 * for `:scope` could take away the box's `contain`.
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
  // A quoted text with "</style>" in it could end the element.
  const css = `@scope { @media ${sheet.media.mediaText || 'all'} {\n${rules}\n} }`.replaceAll('</', '<\\/');
  // A style value with an open bracket or quote is written back as it came, and may swallow braces: then the whole
  // sheet is left out.
  return parse(css).cssRules.length === 1 ? `<style>${css}</style>` : '';
}

/** Reads a style sheet; `@import` is left out. */
function parse(css: string, media = ''): CSSStyleSheet {
  const sheet = new CSSStyleSheet({ media });
  sheet.replaceSync(css);
  return sheet;
}

/** Takes out fonts, animations, layers and the like: they are known to the whole page, wherever they stand. */
function dropPageWide(group: CSSStyleSheet | CSSGroupingRule): void {
  for (const [place, rule] of [...[...group.cssRules].entries()].reverse()) {
    if (rule instanceof CSSStyleRule || rule instanceof CSSConditionRule) dropPageWide(rule);
    else group.deleteRule(place);
  }
}

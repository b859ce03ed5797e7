/**
 * Puts the `<style>` elements of a text back into its sanitized markup. With `@scope`, their rules style only the
 * text.
 */
export function withOwnSheets(cleaned: string, text: string): string {
  if (!('CSSScopeRule' in globalThis)) return cleaned;
  const source = document.createElement('template');
  source.innerHTML = text;
  const sheets = [...source.content.querySelectorAll('style')].map(scoped).join('');
  // If the operator's CSS contains a `:scope` rule, the rule styles this `<div>`. Without the `<div>`, the rule would
  // style an element of the app and could make that element cover the whole screen.
  return sheets ? `<div>${sheets}${cleaned}</div>` : cleaned;
}

function scoped({ textContent, media }: HTMLStyleElement): string {
  // Uses the rules as the browser has parsed them. In the original text, a stray brace could end the `@scope` below.
  const sheet = parse(textContent, media);
  dropPageWide(sheet);
  if (!sheet.cssRules.length) return '';
  const rules = [...sheet.cssRules].map(({ cssText }) => cssText).join('\n');
  // A string in the CSS may contain "</style>", which would end the element.
  const css = `@scope { @media ${sheet.media.mediaText || 'all'} {\n${rules}\n} }`.replaceAll('</', '<\\/');
  // An unclosed bracket or quote in the CSS may swallow the braces that end the scope. In that case, the whole style
  // sheet is left out.
  return parse(css).cssRules.length === 1 ? `<style>${css}</style>` : '';
}

/** Parses a style sheet without its `@import` rules. */
function parse(css: string, media = ''): CSSStyleSheet {
  const sheet = new CSSStyleSheet({ media });
  sheet.replaceSync(css);
  return sheet;
}

/** Removes rules that would affect the whole page, such as fonts, animations and layers. */
function dropPageWide(group: CSSStyleSheet | CSSGroupingRule): void {
  for (const [place, rule] of [...[...group.cssRules].entries()].reverse()) {
    if (rule instanceof CSSStyleRule || rule instanceof CSSConditionRule) dropPageWide(rule);
    else group.deleteRule(place);
  }
}

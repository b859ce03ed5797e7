/**
 * A text as services compare it. Codes, card and account numbers are typed in groups ("PL61 1090 …", "123 456") and lose
 * all blanks; any other text ("ul 5") only those around it.
 */
export const tidyCode = (typed: string): string =>
  /^[a-z]{0,2}(\s*\d){6,}$/i.test(typed.trim()) ? typed.replace(/\s/g, '') : typed.trim();

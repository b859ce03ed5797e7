/**
 * Removes the blanks from codes, card numbers and account numbers, which players type in groups ("PL61 1090 …"). The
 * services compare them without blanks. Any other text is only trimmed.
 */
export const tidyCode = (typed: string): string =>
  /^[a-z]{0,2}(\s*\d){6,}$/i.test(typed.trim()) ? typed.replace(/\s/g, '') : typed.trim();

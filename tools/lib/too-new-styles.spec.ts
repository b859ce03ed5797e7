import { expect, it } from 'vitest';
import { tooNewStyles } from './too-new-styles.ts';

it.each([
  ['a { grid-template-columns: subgrid }', ['subgrid']],
  ['a { grid-template-columns: 1fr; grid-template-columns: subgrid }', []],
  ['a { color: red; color: color-mix(in srgb, var(--ink), blue) }', ['color-mix']],
  ['a { --ink: light-dark(red, blue); field-sizing: content; width: 2rlh }', ['light-dark', 'field-sizing', 'rlh']],
  ['a { b { color: red } }', ['nesting']],
  ['a:user-invalid, a:has(b) {} @starting-style {}', ['user-invalid', '@starting-style']],
  ['@supports (color: oklch(0 0 0)) { a { color: oklch(0 0 0) } }', []],
  ['@container (min-width: 1rem) { a { height: 100dvh; content: "oklch(" } }', []],
])('finds in %s what the oldest browser lacks', (sheet, names) => {
  expect(tooNewStyles(sheet).map(({ name }) => name)).toEqual(names);
});

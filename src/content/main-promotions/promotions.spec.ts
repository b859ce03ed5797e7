/*
 * Checks how the text in a promotion's URL is turned into a position, and which addresses a
 * promotion may lead to.
 */
import type { CmsPromotion } from '../../core/content/documents';
import { findPromotion, safeWayOut } from './promotions';

/**
 * The first entry has no `redirectionUrl`, and "bonus" occurs in both others, so the first match,
 * position 1, must win.
 */
const promotions = [{}, { redirectionUrl: '/pl/promocje/bonus-1' }, { redirectionUrl: '/bonus' }] as CmsPromotion[];

it.each([
  ['0', 0],
  ['7', 7],
  ['bonus', 1],
  ['Bonus', -1],
  ['nic', -1],
])('the address "%s" means the promotion at position %s', (id, index) =>
  expect(findPromotion(promotions, id)).toBe(index),
);

// "app%2Eapk" has no visible ".apk" until it is decoded, so this row covers the decoding step.
it.each([
  [`${location.origin}/a?b=1`, true],
  ['https://bank.test/a?b=1', false],
  ['javascript:alert(1)', false],
  ['/pl/wyniki', false],
  [`${location.origin}/app.apk`, false],
  [`${location.origin}/app%2Eapk?x`, false],
  [null, false],
])('a promotion may lead to %s: %s', (address, isOpened) =>
  expect(safeWayOut(address)).toBe(isOpened ? address : null),
);

it('a promotion never leads away from a terminal', () => expect(safeWayOut(`${location.origin}/a`, true)).toBeNull());

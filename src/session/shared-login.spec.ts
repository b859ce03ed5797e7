import { markOf } from './shared-login.service';

it.each([
  { one: 'marian', other: ' Marian', isSame: true },
  // A sum of 32 bits would be the same for both, and whoever wants another player's mark can compute such a login.
  { one: 'marian', other: 'maric0', isSame: false },
])('"$one" and "$other" have the same mark: $isSame', ({ one, other, isSame }) => {
  expect(markOf(one) === markOf(other)).toBe(isSame);
});

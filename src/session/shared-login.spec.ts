import { markOf } from './shared-login.service';

it.each([
  { one: 'marian', other: ' Marian', isSame: true },
  // Both logins have the same 32-bit checksum. If that were the mark, anybody could make up a login with another
  // player's mark.
  { one: 'marian', other: 'maric0', isSame: false },
])('"$one" and "$other" have the same mark: $isSame', ({ one, other, isSame }) => {
  expect(markOf(one) === markOf(other)).toBe(isSame);
});

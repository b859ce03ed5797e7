import { hashOf } from './shared-login.service';

it.each([
  { one: 'marian', other: ' Marian', isSame: true },
  // Both logins have the same 32-bit checksum. If that were the hash, anybody could make up a login with another
  // player's hash.
  { one: 'marian', other: 'maric0', isSame: false },
])('"$one" and "$other" have the same hash: $isSame', ({ one, other, isSame }) => {
  expect(hashOf(one) === hashOf(other)).toBe(isSame);
});

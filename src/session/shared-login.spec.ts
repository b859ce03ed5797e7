import { hashOf } from './shared-login.service';

it.each([
  { one: 'marian', other: ' Marian', isSame: true },
  // Both logins have the same 32-bit checksum, so a checksum would be too weak as the hash.
  { one: 'marian', other: 'maric0', isSame: false },
])('"$one" and "$other" have the same hash: $isSame', ({ one, other, isSame }) => {
  expect(hashOf(one) === hashOf(other)).toBe(isSame);
});

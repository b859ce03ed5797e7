import { hashOf } from './shared-login.service';

it.each([
  { one: 'marian', other: ' Marian', isSame: true },
  // These two logins have the same `hashCode()` in Java. The app needs a stronger hash, or it could mistake one player
  // for the other.
  { one: 'marian', other: 'maric0', isSame: false },
])('"$one" and "$other" have the same hash: $isSame', ({ one, other, isSame }) => {
  expect(hashOf(one) === hashOf(other)).toBe(isSame);
});

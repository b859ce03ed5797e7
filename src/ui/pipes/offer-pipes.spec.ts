/*
 * Runs tables of inputs and expected outputs through the pipes for odds, stakes, frame addresses
 * and dates. SafeUrlPipe calls inject() in its fields, so it is built in an injection context; the
 * other pipes are created directly.
 */
import { registerLocaleData } from '@angular/common';
import pl from '@angular/common/locales/pl';
import { SecurityContext } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { DomSanitizer } from '@angular/platform-browser';
import { RateFormatTransformPipe } from '../../offer/odds/rate-format-transform.pipe';
import { DateTextPipe } from './date-text.pipe';
import { SafeUrlPipe } from './safe-url.pipe';
import { StakePipe } from './stake.pipe';

// Angular's formatting functions throw for a locale whose data isn't registered.
registerLocaleData(pl);

it.each([
  [{ decimal: 12.3, fractional: '113/10' }, 'decimal', '12.30'],
  [{ decimal: 1234.5, fractional: '' }, 'decimal', '1 234.50'],
  [{ decimal: 1.5, fractional: '1/2' }, 'fractional', '1/2'],
  [undefined, 'decimal', '0.00'],
  [undefined, 'fractional', '0'],
] as const)('shows the odds %o in the format %s as "%s"', (rate, format, expected) => {
  // Turns every kind of space, such as a no-break space between thousands, into a plain one, so
  // that "1 234.50" compares equal.
  expect(new RateFormatTransformPipe().transform(rate, format).replace(/\s/g, ' ')).toBe(expected);
});

// 0.295 is stored as slightly less than that, so a plain toFixed(2) would give 0.29. The first row
// requires 0.30.
it.each([
  [0.295, '0.30 PLN'],
  [12.5, '12.50 PLN'],
])('shows the stake %d as "%s"', (amount, expected) => expect(new StakePipe().transform(amount, 'PLN')).toBe(expected));

it.each([
  ['https://pay.example/frame?a=1', 'https://pay.example/frame?a=1'],
  ['javascript:alert(1)', null],
  ['data:text/html,<script>alert(1)</script>', null],
  [undefined, null],
])('turns the frame address %s into %s', (address, expected) => {
  const trusted = TestBed.runInInjectionContext(() => new SafeUrlPipe()).transform(address);
  // The pipe returns an opaque wrapper, which sanitize() unwraps. A plain string would throw in
  // this context, while null stays null.
  expect(TestBed.inject(DomSanitizer).sanitize(SecurityContext.RESOURCE_URL, trusted)).toBe(expected);
});

it.each([
  ['2027-03-15T12:00:00', '15.03'],
  ['kiedyś', ''],
  [null, ''],
])('shows the date %s as "%s"', (date, text) => expect(new DateTextPipe().transform(date, 'dd.MM')).toBe(text));

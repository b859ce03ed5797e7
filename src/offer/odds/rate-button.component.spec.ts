/*
 * Renders the odds button and checks its text, its disabled state and the class that marks a rise.
 * Each test gets its own button from `show()`, alters the state through `change()` and then reads
 * the result from the button element.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { RateButtonData } from './rate-button-data.model';
import { clearMarks } from './flash-end';
import { RateButtonComponent } from './rate-button.component';

const rest: RateButtonData = {
  name: 'Żubry',
  rate: { decimal: 1.5, fractional: '1/2' },
  rateType: 'decimal',
  isActive: false,
  isSuspended: false,
  isStale: false,
  isIncreased: false,
  isDecreased: false,
};

async function show(inputs: Partial<Record<'displayType' | 'showName', unknown>> = {}) {
  // The signal itself is the input's value, so later changes go through the signal and the input
  // is never set again.
  const data = signal(rest);
  const fixture = TestBed.createComponent(RateButtonComponent);
  fixture.componentRef.setInput('data', data);
  for (const [name, value] of Object.entries(inputs)) fixture.componentRef.setInput(name, value);
  const button = (fixture.nativeElement as HTMLElement).querySelector('button')!;
  document.body.append(fixture.nativeElement as HTMLElement);
  const change = async (changes: Partial<RateButtonData>) => {
    // Builds a new object each time. A signal compares by identity and would not report a mutated
    // one, and `rest` must stay unchanged for the other tests.
    data.update((old) => ({ ...old, ...changes }));
    await fixture.whenStable();
  };
  await fixture.whenStable();
  return { button, change };
}

describe('RateButtonComponent', () => {
  it.each([
    { form: 'plain', inputs: {}, text: '1.5' },
    { form: 'plain with name', inputs: { showName: true }, text: 'Żubry 1.5' },
    { form: 'named', inputs: { displayType: 'entry' }, text: 'Żubry 1.5' },
  ])('$form form', async ({ inputs, text }) => {
    const { button } = await show(inputs);
    expect(button.textContent?.trim().replace(/\s+/g, ' ')).toBe(text);
  });

  it('shows the odds in the chosen format, also when the format changes', async () => {
    const { button, change } = await show();
    await change({ rateType: 'fractional' });
    expect(button.textContent?.trim()).toBe('1/2');
  });

  it.each(['isSuspended', 'isStale'])('takes no taps while %s', async (flag) => {
    const { button, change } = await show();
    await change({ [flag]: true });
    expect(button.disabled).toBe(true);
    await change({ [flag]: false });
    expect(button.disabled).toBe(false);
  });

  // Angular writes a class binding only when its value changes. After `clearMarks()` has removed
  // the class, new odds with `isIncreased` still true don't bring it back. The flag has to go to
  // false and then to true again.
  it('marks a rise once, and after the mark was removed only the next rise', async () => {
    const { button, change } = await show();
    const isMarked = () => button.classList.contains('is-increased');
    await change({ isIncreased: true });
    expect(isMarked()).toBe(true);
    clearMarks(button);
    await change({ rate: { decimal: 1.6, fractional: '3/5' } });
    expect(isMarked()).toBe(false);
    await change({ isIncreased: false });
    await change({ isIncreased: true });
    expect(isMarked()).toBe(true);
  });
});

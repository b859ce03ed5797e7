/*
 * Renders the bar of time filter buttons, presses them one after another and checks after each
 * press which hours the service announces and which button is left active. The steps of a case
 * share one bar and one service, so each starts from the state that the previous step left.
 */
import { inputBinding } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { MatchesService } from '../store/matches.service';
import { TimeFiltersService } from '../store/time-filters.service';
import { TimeFiltersComponent } from './time-filters.component';

/** Each step: the button that is pressed, the hours that are sent, and the button that is active afterwards. */
it.each([
  {
    canTurnOffActive: false,
    steps: [
      ['8 godzin', 8, '8 godzin'],
      ['8 godzin', undefined, '8 godzin'],
      ['wszystkie', 0, 'wszystkie'],
    ],
  },
  {
    canTurnOffActive: true,
    steps: [
      ['3 godziny', 3, '3 godziny'],
      ['3 godziny', 0, undefined],
      ['wszystkie', 0, 'wszystkie'],
      ['wszystkie', 0, undefined],
      ['1 godzina', 1, '1 godzina'],
      ['24 godziny', 24, '24 godziny'],
    ],
  },
])('the time filter handles presses (can be turned off: $canTurnOffActive)', async ({ canTurnOffActive, steps }) => {
  TestBed.configureTestingModule({ providers: [{ provide: MatchesService, useValue: {} }] });
  const service = TestBed.inject(TimeFiltersService);
  const bar = TestBed.createComponent(TimeFiltersComponent, {
    bindings: [inputBinding('canTurnOffActive', () => canTurnOffActive)],
  });
  await bar.whenStable();
  const element = bar.nativeElement as HTMLElement;
  const active = () => [...element.querySelectorAll('.is-active')].map((one) => one.textContent!.trim());
  expect(active()).toEqual(['wszystkie']);

  let sent: number | undefined;
  // `sent` changes only when the service emits. Resetting it before each press makes `undefined`
  // mean that the press sent nothing, as with the second press on "8 godzin".
  service.getMessage().subscribe(() => (sent = service.hours));
  for (const [label, hours, left] of steps) {
    sent = undefined;
    const button = [...element.querySelectorAll('button')].find((one) => one.textContent!.trim() === label);
    // The button's own handler runs first; then the click bubbles up to `deactivateAll()`, which
    // spares the pressed button.
    button!.click();
    await bar.whenStable();
    // Without `left`, no button may be active: a second press on "3 godziny" sends 0 but doesn't
    // activate "wszystkie".
    expect([label, sent, active()]).toEqual([label, hours, left ? [left] : []]);
  }
});

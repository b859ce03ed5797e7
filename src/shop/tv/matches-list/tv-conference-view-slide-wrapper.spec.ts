import { Component, ElementRef, forwardRef, inject, input, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { TvConferenceViewSlideWrapperComponent } from './tv-conference-view-slide-wrapper.component';
import { TvMatchesGroupComponent } from './tv-matches-group.component';

const refreshedGroupHeights: number[] = [];

@Component({
  selector: 'group-of-rows',
  template: '',
  providers: [{ provide: TvMatchesGroupComponent, useExisting: forwardRef(() => GroupOfRowsComponent) }],
})
class GroupOfRowsComponent {
  readonly height = input.required<number>();
  readonly refreshColumns = () => refreshedGroupHeights.push(this.height());

  constructor() {
    // Tests have no layout, so the height of each group is set here.
    Object.defineProperty(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement, 'offsetHeight', {
      get: () => this.height(),
    });
  }
}

@Component({
  imports: [GroupOfRowsComponent, TvConferenceViewSlideWrapperComponent],
  template: `
    <div tv-conference-view-slide-wrapper [isMoving]="true">
      @for (copy of [0, 1]; track copy) {
        @for (sport of sports(); track sport.name) {
          <group-of-rows [height]="sport.height" />
        }
      }
    </div>
  `,
})
class ColumnComponent {
  readonly sports = signal([
    { name: 'a', height: 400 },
    { name: 'b', height: 300 },
    { name: 'c', height: 200 },
  ]);
}

it('the sport that is being read stays at the upper edge, whatever comes and goes above it', () => {
  vi.useFakeTimers();
  let finish: () => void = () => undefined;
  Element.prototype.animate = vi.fn(
    () =>
      ({
        cancel: () => undefined,
        set onfinish(react: () => void) {
          finish = react;
        },
      }) as unknown as Animation,
  );
  const fixture = TestBed.createComponent(ColumnComponent);
  const strip = (fixture.nativeElement as HTMLElement).querySelector<HTMLElement>(
    '[tv-conference-view-slide-wrapper] > div',
  )!;
  const place = () => Number(/-?\d+/.exec(strip.style.transform)![0]);
  const placeAfter = (seconds: number) => {
    vi.advanceTimersByTime(seconds * 1000);
    finish();
    return place();
  };
  const places = () => [15, 15, 15].map(placeAfter);
  const [a, b, c] = fixture.componentInstance.sports();
  const offer = (...sports: { name: string; height: number }[]) => {
    fixture.componentInstance.sports.set(sports);
    fixture.detectChanges();
  };
  fixture.detectChanges();
  expect([place(), ...places()]).toEqual([0, -700, 0, -400]);
  // Each height appears twice, because the column contains each sport twice.
  expect(refreshedGroupHeights.slice(-6)).toEqual([300, 300, 200, 200, 400, 400]);

  offer({ ...a!, height: 315 }, b!, c!);
  expect(place()).toBe(-315);
  offer({ name: 'new', height: 100 }, { ...a!, height: 315 }, b!, c!);
  expect(place()).toBe(-415);
  expect(places()).toEqual([-715, 0, -100]);

  // Each sport is visible for 15 seconds. A change of the list after 10 seconds doesn't restart this countdown.
  vi.advanceTimersByTime(10_000);
  offer({ ...a!, height: 315 }, b!, c!);
  expect(place()).toBe(0);
  expect(placeAfter(5)).toBe(-315);
  // The next sport counts as visible as soon as the list starts to move to it.
  vi.advanceTimersByTime(15_000);
  offer({ name: 'new', height: 100 }, { ...a!, height: 315 }, b!, c!);
  expect(place()).toBe(-715);
  // If the visible sport disappears, the next sport takes its place.
  const d = { name: 'd', height: 100 };
  offer(b!, c!, d);
  expect(place()).toBe(-300);
  offer(a!, b!, d);
  expect(place()).toBe(-700);
  vi.useRealTimers();
});

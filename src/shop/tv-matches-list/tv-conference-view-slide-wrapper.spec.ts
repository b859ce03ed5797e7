import { Component, ElementRef, forwardRef, inject, input, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { TvConferenceViewSlideWrapperComponent } from './tv-conference-view-slide-wrapper.component';
import { TvMatchesGroupComponent } from './tv-matches-group.component';

@Component({
  selector: 'group-of-rows',
  template: '',
  providers: [{ provide: TvMatchesGroupComponent, useExisting: forwardRef(() => GroupOfRowsComponent) }],
})
class GroupOfRowsComponent {
  readonly height = input.required<number>();

  constructor() {
    // Nothing is laid out here.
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

it('keeps the sport that is being read at the upper edge, whatever comes and goes above it', () => {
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
  const places = () =>
    Array.from({ length: 3 }, () => {
      vi.advanceTimersByTime(15_000);
      finish();
      return place();
    });
  const [a, b, c] = fixture.componentInstance.sports();
  const offer = (...sports: { name: string; height: number }[]) => {
    fixture.componentInstance.sports.set(sports);
    fixture.detectChanges();
  };
  fixture.detectChanges();
  expect([place(), ...places()]).toEqual([0, -700, 0, -400]);

  offer({ ...a!, height: 315 }, b!, c!);
  expect(place()).toBe(-315);
  offer({ name: 'new', height: 100 }, { ...a!, height: 315 }, b!, c!);
  expect(place()).toBe(-415);
  expect(places()).toEqual([-715, 0, -100]);
  offer(b!, c!, { name: 'd', height: 100 });
  expect(place()).toBe(0);
  vi.useRealTimers();
});

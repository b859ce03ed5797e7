import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { EVENT_MANAGER_PLUGINS } from '@angular/platform-browser';
import { type GestureEvent, MobileGestureConfig } from './mobile-gesture-config';

@Component({
  template: `
    <div
      data-hammer-options="{ no JSON"
      (swipeleft)="note($event)"
      (swiperight)="note($event)"
      (pinch)="note($event)"
      (rotate)="note($event)"
    ></div>
  `,
})
class Surface {
  readonly seen: string[] = [];
  note(event: unknown) {
    const { type, scale, rotation } = event as GestureEvent;
    this.seen.push(`${type} ${scale} ${Math.round(rotation)}`);
  }
}

type Touch = [name: 'down' | 'move' | 'up' | 'cancel', finger: number, x: number, y: number];

describe('MobileGestureConfig', () => {
  it.each<{ name: string; touches: Touch[]; seen: string[] }>([
    {
      name: 'a swipe to the left',
      touches: [
        ['down', 1, 100, 0],
        ['up', 1, 40, 10],
      ],
      seen: ['swipeleft 1 0'],
    },
    {
      name: 'a swipe to the right',
      touches: [
        ['down', 1, 0, 0],
        ['up', 1, 40, 10],
      ],
      seen: ['swiperight 1 0'],
    },
    {
      name: 'scrolling',
      touches: [
        ['down', 1, 0, 0],
        ['up', 1, 40, 90],
      ],
      seen: [],
    },
    {
      name: 'a tap',
      touches: [
        ['down', 1, 0, 0],
        ['up', 1, 5, 0],
      ],
      seen: [],
    },
    {
      name: 'a touch taken over by the browser',
      touches: [
        ['down', 1, 0, 0],
        ['cancel', 1, 0, 0],
        ['up', 1, 90, 0],
      ],
      seen: [],
    },
    {
      name: 'two fingers',
      touches: [
        ['down', 1, 0, 0],
        ['down', 2, 10, 0],
        ['move', 2, 0, 20],
        ['up', 2, 0, 20],
      ],
      seen: ['pinch 2 90', 'rotate 2 90'],
    },
  ])('recognises $name', ({ touches, seen }) => {
    vi.spyOn(console, 'error').mockReturnValue();
    TestBed.configureTestingModule({
      providers: [{ provide: EVENT_MANAGER_PLUGINS, useClass: MobileGestureConfig, multi: true }],
    });
    const fixture = TestBed.createComponent(Surface);
    fixture.detectChanges();
    const surface = (fixture.nativeElement as HTMLElement).querySelector('div');
    for (const [name, pointerId, clientX, clientY] of touches)
      surface?.dispatchEvent(new PointerEvent(`pointer${name}`, { pointerId, clientX, clientY }));
    expect(fixture.componentInstance.seen).toEqual(seen);
  });
});

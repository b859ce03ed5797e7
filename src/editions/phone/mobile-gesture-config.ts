import { DOCUMENT, Injectable, inject } from '@angular/core';
import { EventManagerPlugin } from '@angular/platform-browser';

/** Minimum distance in pixels that a finger must move sideways for a swipe. */
const SHORTEST_SWIPE = 30;

/**
 * Values of `touch-action` for elements that listen for a gesture. They name the directions in which the browser may
 * still scroll.
 */
const TOUCH_ACTIONS: Partial<Record<string, string>> = {
  swipeleft: 'pan-y',
  swiperight: 'pan-y',
  pinch: 'pan-x pan-y',
  rotate: 'pan-x pan-y',
};

export interface GestureEvent {
  type: string;
  /** Distance between two fingers, divided by their distance at the start of the gesture. */
  scale: number;
  /** Degrees by which two fingers have turned since the start of the gesture. */
  rotation: number;
}

type Point = Pick<PointerEvent, 'clientX' | 'clientY'>;

/**
 * Lets templates listen for "swipeleft", "swiperight", "pinch" and "rotate". An element can set its own `touchAction`
 * as JSON in `data-hammer-options`.
 */
@Injectable()
export class MobileGestureConfig extends EventManagerPlugin {
  constructor() {
    super(inject(DOCUMENT));
  }

  override supports(eventName: string): boolean {
    return eventName in TOUCH_ACTIONS;
  }

  override addEventListener(element: HTMLElement, type: string, handler: (event: GestureEvent) => void): VoidFunction {
    element.style.touchAction = optionsOf(element).touchAction ?? TOUCH_ACTIONS[type] ?? '';
    const first = new Map<number, Point>();
    const now = new Map<number, Point>();
    const listening = new AbortController();
    const on = (name: string, listener: (event: PointerEvent) => void) =>
      element.addEventListener(name, listener as EventListener, { signal: listening.signal, passive: true });
    const forget = ({ pointerId }: PointerEvent) => {
      first.delete(pointerId);
      now.delete(pointerId);
    };

    on('pointerdown', (event) => {
      now.set(event.pointerId, event);
      // Every additional finger restarts the gesture.
      now.forEach((point, id) => first.set(id, point));
    });
    on('pointermove', (event) => {
      if (!now.has(event.pointerId)) return;
      now.set(event.pointerId, event);
      const [before, after] = [spanOf(first), spanOf(now)];
      if (!before || !after || type.startsWith('swipe')) return;
      handler({ type, scale: after.length / before.length, rotation: after.angle - before.angle });
    });
    on('pointerup', (event) => {
      const start = first.get(event.pointerId);
      if (start && now.size === 1 && swipeOf(start, event) === type) handler({ type, scale: 1, rotation: 0 });
      forget(event);
    });
    on('pointercancel', forget);
    return () => listening.abort();
  }
}

function swipeOf(from: Point, to: Point): string | undefined {
  const [x, y] = [to.clientX - from.clientX, to.clientY - from.clientY];
  if (Math.abs(x) < SHORTEST_SWIPE || Math.abs(x) < Math.abs(y)) return undefined;
  return x < 0 ? 'swipeleft' : 'swiperight';
}

function spanOf(points: Map<number, Point>): { length: number; angle: number } | undefined {
  const [one, other] = [...points.values()];
  if (!one || !other) return undefined;
  const [x, y] = [other.clientX - one.clientX, other.clientY - one.clientY];
  return { length: Math.hypot(x, y), angle: (Math.atan2(y, x) * 180) / Math.PI };
}

function optionsOf(element: HTMLElement): { touchAction?: string } {
  try {
    return (JSON.parse(element.dataset['hammerOptions'] ?? '{}') as { touchAction?: string } | null) ?? {};
  } catch (error) {
    console.error('cannot read the gesture options', error);
    return {};
  }
}

import type { Container } from '../scene/nodes';
import type { SportName } from './sports';
import type { Pair, VisualizationEvent } from './visualization.model';
import { VisualizationsManager } from './visualizations-manager';

/** All texts that have been drawn on the fake canvas. */
export const written: string[] = [];
/** Parts of addresses. Pictures whose address contains one of them fail to load. */
export const missing: string[] = [];
export const loads: string[] = [];

let nextFrame: FrameRequestCallback | undefined;
let time = 0;

/**
 * Replaces the browser's canvas and frames with fakes. The next frame comes only when the test calls `run`. Letters are
 * 10 px wide.
 */
export function imitateBrowser(): void {
  written.length = missing.length = loads.length = 0;
  nextFrame = undefined;
  const pen = new Proxy({} as Record<string | symbol, unknown>, {
    get(values, name) {
      if (name === 'measureText') return (text: string) => ({ width: text.length * 10 });
      if (name === 'fillText') return (text: string) => written.push(text);
      if (name === 'getTransform') return () => ({ a: 1, b: 0, c: 0, d: 1, e: 0, f: 0 });
      if (name === 'canvas') return { width: 663, height: 223 };
      return name in values ? values[name] : () => undefined;
    },
  });
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(pen as never);
  vi.stubGlobal('Path2D', class { rect() {} roundRect() {} }); // prettier-ignore
  vi.stubGlobal('Image', class {
    src = '';
    naturalWidth = 20;
    naturalHeight = 10;
    async decode() {
      loads.push(this.src);
      if (missing.some((part) => this.src.includes(part))) throw new Error('no such picture');
    }
  }); // prettier-ignore
  vi.stubGlobal('requestAnimationFrame', (call: FrameRequestCallback) => {
    nextFrame = call;
    return 1;
  });
  vi.stubGlobal('cancelAnimationFrame', () => (nextFrame = undefined));
}

export const hasFrames = (): boolean => nextFrame !== undefined;

/** Plays the animation for `ms` milliseconds, in frames of 10 ms. */
export function run(ms: number): void {
  for (const end = time + ms; time < end;) {
    time += 10;
    nextFrame?.(time);
  }
}

export const event = (type: string, side?: number, more: Partial<VisualizationEvent> = {}): VisualizationEvent => ({
  type,
  side,
  score: ['1', '0'] as Pair,
  participants: { home: 'Home', away: 'Away' },
  ...more,
});

export class Shown {
  constructor(readonly manager: VisualizationsManager) {}

  send(type: string, side?: number, more?: Partial<VisualizationEvent>): void {
    this.manager.update({ event: event(type, side, more), actionName: `name of ${type}` });
  }

  /** Sends an event, and waits until the scene shows it. */
  play(type: string, side?: number, more?: Partial<VisualizationEvent>): void {
    this.send(type, side, more);
    run(110);
  }

  #layer(index: number): Container {
    return this.manager.mainContainer.children[index]!;
  }
  get background(): Container {
    return this.#layer(2).children[0]!;
  }
  get actions(): Container {
    return this.#layer(3);
  }
  get ball(): Container {
    return this.#layer(4).children.at(-1)!;
  }
  /** The point on the ground below the ball, and the ball's height above it. */
  get at(): [x: number, y: number, height: number] {
    const { x, y, children } = this.ball;
    return [Math.round(x), Math.round(y), Math.round(-children.at(-1)!.y)];
  }
  get info(): Container {
    return this.#layer(6);
  }
}

export async function showScene(sportName: SportName, container = document.createElement('div')): Promise<Shown> {
  const manager = new VisualizationsManager({ baseUrl: '', container, sportName });
  await vi.waitFor(() => expect(manager.mainContainer.children[0]?.children).toHaveLength(1));
  run(20);
  return new Shown(manager);
}

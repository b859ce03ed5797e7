import { TestBed } from '@angular/core/testing';
import { GeoBlockingComponent } from './geo-blocking.component';
import { type GeoArea, isAllowed } from './geo-areas';
import { GeoBlockingConfig } from './geo-blocking.service';

const square = (x: number) => [[x, 0], [x + 2, 0], [x + 2, 2], [x, 2], [x, 0]] as const; // prettier-ignore
const area = (...corners: number[]): GeoArea => ({
  features: [{ geometry: { type: 'MultiPolygon', coordinates: corners.map((x) => [square(x)]) } }],
});
const HERE = { longitude: 1, latitude: 1 };
const ELSEWHERE = { longitude: 50, latitude: 1 };

describe('isAllowed', () => {
  it.each([
    { name: 'inside one of two parts', areas: [area(0, 10)], point: [11, 1], expected: true },
    { name: 'between the parts', areas: [area(0, 10)], point: [5, 1], expected: false },
    { name: 'inside one of two areas', areas: [area(0), area(10)], point: [1, 1], expected: false },
    { name: 'inside both areas', areas: [area(0), area(0, 10)], point: [1, 1], expected: true },
    {
      name: 'in a hole',
      areas: [{ features: [{ geometry: { type: 'Polygon', coordinates: [square(0), square(0)] } }] } as GeoArea],
      point: [1, 1],
      expected: true,
    },
  ])('$name: $expected', ({ areas, point, expected }) => {
    expect(isAllowed(areas, point as [number, number])).toBe(expected);
  });
});

describe('geo-blocking', () => {
  let position: typeof HERE | null;
  const getCurrentPosition = vi.fn((found: (at: { coords: typeof HERE }) => void, failed: () => void) =>
    position ? found({ coords: position }) : failed(),
  );

  function setUp(config: Partial<GeoBlockingConfig> = {}, stored?: string) {
    if (stored) localStorage.setItem('geolocationAvailable', stored);
    const useValue = { checkLocationInterval: 5000, allow: [area(0)], ...config };
    TestBed.configureTestingModule({ providers: [{ provide: GeoBlockingConfig, useValue }] });
    const fixture = TestBed.createComponent(GeoBlockingComponent);
    const texts = () => {
      fixture.detectChanges();
      return [...(fixture.nativeElement as HTMLElement).querySelectorAll('p')].map((p) =>
        p.textContent.trim().slice(0, 12),
      );
    };
    const ask = () => (fixture.nativeElement as HTMLElement).querySelector('button')?.click();
    return { texts, ask };
  }

  beforeEach(() => {
    vi.useFakeTimers();
    vi.stubGlobal('navigator', { geolocation: { getCurrentPosition } });
    getCurrentPosition.mockClear();
    localStorage.clear();
    position = HERE;
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  });

  it('never requests the position if no areas are set', () => {
    const { texts } = setUp({ allow: [] }, 'true');
    vi.advanceTimersByTime(20_000);
    expect([texts(), getCurrentPosition.mock.calls.length]).toEqual([[], 0]);
  });

  it('blocks the app while the position is unknown or outside the allowed area', () => {
    const { texts, ask } = setUp();
    vi.advanceTimersByTime(20_000);
    expect(getCurrentPosition).not.toHaveBeenCalled();
    expect(texts()).toEqual(['Zezwól na do']);
    ask();
    expect(texts()).toEqual([]);
    position = ELSEWHERE;
    vi.advanceTimersByTime(5000);
    expect(texts()).toEqual(['Aplikacja ni']);
    position = HERE;
    vi.advanceTimersByTime(5000);
    expect([texts(), localStorage.getItem('geolocationAvailable')]).toEqual([[], 'true']);

    position = null;
    vi.advanceTimersByTime(5000);
    expect([texts(), localStorage.getItem('geolocationAvailable')]).toEqual([['Zezwól na do'], 'false']);
    getCurrentPosition.mockClear();
    vi.advanceTimersByTime(20_000);
    expect(getCurrentPosition).not.toHaveBeenCalled();
  });

  it('leaves the app usable without a position if the settings allow that', () => {
    position = null;
    expect(setUp({ allowIfDeny: true }, 'true').texts()).toEqual([]);
  });
});

import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { RowsInReachDirective } from './rows-in-reach.directive';

@Component({ selector: 'test-list', imports: [RowsInReachDirective], template: `<p (rowsInReach)="draw($event)"></p>` })
class List {
  readonly draw = vi.fn();
}

it.each([
  { name: 'renders rows that have come into reach', changes: [false, true], drawn: [[400]] },
  { name: 'renders no rows that have left it again', changes: [true, false], drawn: [] },
])('$name when the browser reports both changes in one call', async ({ changes, drawn }) => {
  const watching = new Set<(changes: unknown[]) => void>();
  vi.stubGlobal('IntersectionObserver', class {
    constructor(readonly call: () => void) {}
    observe() { watching.add(this.call); }
    disconnect() { watching.delete(this.call); }
  }); // prettier-ignore
  onTestFinished(() => void vi.unstubAllGlobals());
  const fixture = TestBed.createComponent(List);
  await fixture.whenStable();

  const [tell] = watching;
  const place = { rootBounds: { bottom: 1400 }, boundingClientRect: { top: 1000 } };
  tell!(changes.map((isIntersecting) => ({ isIntersecting, ...place })));
  await fixture.whenStable();
  expect(fixture.componentInstance.draw.mock.calls).toEqual(drawn);
  expect(watching.size).toBe(1);
  fixture.destroy();
  expect(watching.size).toBe(0);
});

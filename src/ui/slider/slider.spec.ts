/*
 * Runs the slider inside a small host component and checks which slide it renders and what it
 * emits. The host passes its signals to the slider's inputs but only records what comes back, so a
 * swipe alone doesn't change the slide. Each test gets its host from setUp, along with helpers
 * that read the rendered text and imitate swipes with pointer events.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { SlideComponent, SliderComponent } from './slider.component';

/**
 * The slide named "plain" gets no label, so only a position can select it.
 */
@Component({
  imports: [SliderComponent, SlideComponent],
  template: `
    <slider
      [position]="position()"
      [label]="label()"
      (positionChange)="moves.push($event)"
      (labelChange)="moves.push($event)"
    >
      @for (name of names(); track name) {
        <slide [label]="name === 'plain' ? undefined : name"
          ><ng-template>{{ name }}</ng-template></slide
        >
      }
    </slider>
  `,
})
class Host {
  readonly names = signal(['a', 'plain', 'c']);
  readonly position = signal(0);
  readonly label = signal<string | undefined>(undefined);
  /**
   * Positions and labels share this list in the order of their emission; a move to "c" would add 2
   * and then "c".
   */
  readonly moves: (number | string)[] = [];
}

describe('SliderComponent', () => {
  async function setUp(change: (host: Host) => void = () => undefined) {
    const fixture = TestBed.createComponent(Host);
    const host = fixture.componentInstance;
    change(host);
    await fixture.whenStable();
    const element = fixture.nativeElement as HTMLElement;
    const shown = async () => {
      await fixture.whenStable();
      // A hidden slide counts as an empty text, so "||c" means that the third of three slides is
      // shown.
      return [...element.querySelectorAll('slide')].map((slide) => slide.textContent).join('|');
    };
    const swipe = (to: number, pointerType = 'touch') => {
      const point = (type: string, clientX: number) =>
        Object.assign(new MouseEvent(type, { clientX, bubbles: true }), { pointerType });
      // Slides are projected into the div that listens for swipes, so the parent of a slide is
      // that div.
      const area = element.querySelector('slide')!.parentElement!;
      area.dispatchEvent(point('pointerdown', 200));
      area.dispatchEvent(point('pointerup', to));
    };
    return {
      ...{ host, shown, element },
      // The pointer goes down at 200, so an end at 100 is a swipe to the left, and one at 300 a
      // swipe to the right.
      swipeLeft: (pointerType?: string) => swipe(100, pointerType),
      swipeRight: () => swipe(300),
    };
  }

  it('renders only the shown slide, and shows another one if that slide is removed', async () => {
    const { host, shown } = await setUp((page) => page.position.set(2));
    expect(await shown()).toBe('||c');
    // The position is still 2, but it is limited to the last slide, which is now at 1.
    host.names.set(['a', 'plain']);
    expect(await shown()).toBe('|plain');
    host.names.set([]);
    expect(await shown()).toBe('');
    host.names.set(['b']);
    expect(await shown()).toBe('b');
  });

  it('emits where a swipe leads, but changes the slide only when its parent does', async () => {
    const { host, shown, swipeLeft, swipeRight } = await setUp();
    swipeRight();
    swipeLeft();
    // The swipe to the right leads to -1, where there is no slide, so nothing is emitted. The one
    // to the left emits 1 but no label, because "plain" has none.
    expect(host.moves).toEqual([1]);
    expect(await shown()).toBe('a||');
    host.label.set('c');
    expect(await shown()).toBe('||c');
    swipeLeft();
    swipeRight();
    // From "c" at 2, a swipe to the left finds no slide at 3. The swipe to the right counts from
    // the shown slide, not from the position input, which is still 0, and so emits 1.
    expect(host.moves).toEqual([1, 1]);
    // A label that no slide has falls back to the position, here 0.
    host.label.set('unknown');
    expect(await shown()).toBe('a||');
  });

  it('ignores only the click that ends a mouse swipe', async () => {
    const { element, swipeLeft } = await setUp();
    const slide = element.querySelector('slide')!;
    const picked = vi.fn();
    slide.addEventListener('click', picked);
    const click = () => slide.dispatchEvent(new MouseEvent('click'));
    swipeLeft('mouse');
    click();
    expect(picked).not.toHaveBeenCalled();
    click();
    expect(picked, 'by a key, at once').toHaveBeenCalledTimes(1);
    swipeLeft('touch');
    // No click follows this swipe. A click in a later task must therefore get through.
    await new Promise((resolve) => setTimeout(resolve));
    click();
    expect(picked, 'after a swipe without a click').toHaveBeenCalledTimes(2);
  });

  it("doesn't take selecting text with the mouse for a swipe", async () => {
    const { host, element, swipeLeft } = await setUp();
    getSelection()!.selectAllChildren(element.querySelector('slide')!);
    swipeLeft('mouse');
    expect(host.moves).toEqual([]);
    getSelection()!.removeAllRanges();
    swipeLeft('mouse');
    expect(host.moves).toEqual([1]);
  });
});

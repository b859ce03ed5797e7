import { Component, viewChild } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute, provideRouter } from '@angular/router';
import { TAP_PAUSE } from '../../core/page/tap-shield.service';
import { DialogOutletService } from '../../core/dialogs/dialog-outlet.service';
import { ModalComponent } from './modal.component';

@Component({
  imports: [ModalComponent],
  template: `
    <app-modal
      [isClosable]="isClosable"
      [navigateAfterClose]="navigateAfterClose"
      [disableCloseOnOverlay]="disableCloseOnOverlay"
      (closeEvent)="closed = closed + 1"
    >
      <span class="modal-header">Tytuł</span>
      <div class="modal-context"><input /><button type="button">ok</button></div>
    </app-modal>
  `,
})
class Owner {
  isClosable = true;
  navigateAfterClose = true;
  disableCloseOnOverlay = false;
  closed = 0;
  readonly modal = viewChild.required(ModalComponent);
}

const LOCKED = ['modal-open', 'disable-scroll'];

function setUp(inputs: Partial<Owner> = {}) {
  const close = vi.fn();
  const route = { snapshot: { pathFromRoot: [{ outlet: 'modal', url: [{ path: 'login' }] }] } };
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      { provide: DialogOutletService, useValue: { close } },
      { provide: ActivatedRoute, useValue: route },
    ],
  });
  const fixture = TestBed.createComponent(Owner);
  Object.assign(fixture.componentInstance, inputs);
  fixture.detectChanges();
  const wait = (ms: number) => {
    vi.advanceTimersByTime(ms);
    fixture.detectChanges();
  };
  const element = fixture.nativeElement as HTMLElement;
  const press = (key: string, shiftKey = false) => {
    const event = new KeyboardEvent('keydown', { key, shiftKey, bubbles: true, cancelable: true });
    document.activeElement?.dispatchEvent(event);
    fixture.detectChanges();
  };
  return { fixture, owner: fixture.componentInstance, element, close, wait, press };
}
const bodyClasses = () => LOCKED.filter((name) => document.body.classList.contains(name));
const isShown = (element: HTMLElement) => !!element.querySelector('.modal.is-visible.in');

const FRAMES = 40;

describe('ModalComponent', () => {
  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => void vi.useRealTimers());

  it.each([
    {
      way: 'the close button',
      close: (element: HTMLElement) => element.querySelector<HTMLElement>('.qv-tool')?.click(),
    },
    {
      way: 'a tap beside it',
      close: (element: HTMLElement) => element.querySelector<HTMLElement>('.qv-overlay')?.click(),
    },
    { way: 'Escape', close: () => document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' })) },
  ])('opens by itself and closes by $way', ({ close }) => {
    const { fixture, element, owner, close: clearRoute, wait } = setUp();
    wait(99);
    expect(isShown(element)).toBe(false);
    wait(1);
    expect([isShown(element), bodyClasses()]).toEqual([true, []]);
    wait(50);
    expect(bodyClasses()).toEqual(LOCKED);
    owner.modal().errorMessage.set('Błąd');

    close(element);
    fixture.detectChanges();
    expect([isShown(element), bodyClasses(), owner.closed]).toEqual([false, [], 1]);
    expect(owner.modal().errorMessage()).toBe('');
    expect(clearRoute).toHaveBeenCalledExactlyOnceWith('login');
  });

  it.each([
    { name: 'stays open if it may not be closed', inputs: { isClosable: false }, shown: true, closed: 0, cleared: 0 },
    { name: 'can ignore taps beside it', inputs: { disableCloseOnOverlay: true }, shown: true, closed: 0, cleared: 0 },
    { name: 'can keep its route', inputs: { navigateAfterClose: false }, shown: false, closed: 1, cleared: 0 },
  ])('$name', ({ inputs, shown, closed, cleared }) => {
    const { fixture, element, owner, close, wait } = setUp(inputs);
    wait(150);
    element.querySelector<HTMLElement>('.qv-overlay')?.click();
    fixture.detectChanges();
    expect([isShown(element), owner.closed, close.mock.calls.length]).toEqual([shown, closed, cleared]);
  });

  it('closes at a tap beside it, unless that tap only closes the on-screen keyboard', () => {
    const { element, wait } = setUp();
    const tap = () => {
      element.querySelector<HTMLElement>('.qv-overlay')?.click();
      wait(0);
    };
    wait(150);
    document.documentElement.toggleAttribute('data-keyboard', true);
    tap();
    expect(isShown(element)).toBe(true);
    document.documentElement.toggleAttribute('data-keyboard', false);
    tap();
    expect(isShown(element)).toBe(false);
  });

  it.each([60, 120])('leaves the page unlocked if it is destroyed after %i ms', (ms) => {
    const { fixture, wait } = setUp();
    wait(ms);
    fixture.destroy();
    vi.advanceTimersByTime(200);
    expect(bodyClasses()).toEqual([]);
  });

  it('takes the focus, keeps it and gives it back', () => {
    const opener = document.body.appendChild(document.createElement('button'));
    opener.focus();
    const { element, owner, press, wait } = setUp();
    wait(150);
    expect(document.activeElement).toBe(element.querySelector('.qv-sheet'));
    const stops = element.querySelectorAll<HTMLElement>('.qv-tool, input, .modal-context button');

    press('Tab', true);
    expect(document.activeElement).toBe(stops[2]);
    press('Tab');
    expect(document.activeElement).toBe(stops[0]);
    void owner.modal().close();
    expect(document.activeElement).toBe(opener);
    opener.remove();
  });

  it('hides the page from screen readers while it has the focus, but not the notices over it', () => {
    const page = document.createElement('app-root');
    page.innerHTML = '<main></main><div aria-hidden="true"></div><snackbar-host></snackbar-host>';
    document.body.append(page);
    const hidden = () => [...page.children].map((part) => part.getAttribute('aria-hidden'));
    const { element, owner, wait } = setUp();
    expect(hidden()).toEqual([null, 'true', null]);
    wait(150);
    expect(hidden()).toEqual(['true', 'true', null]);
    expect(element.closest('[aria-hidden]')).toBeNull();
    void owner.modal().close();
    expect(hidden()).toEqual([null, 'true', null]);
    page.remove();
  });

  it('blocks taps that were meant for what was there before', () => {
    document.querySelectorAll('.qv-tap-shield').forEach((earlier) => earlier.remove());
    const { owner, wait } = setUp();
    const isShielded = () => !!document.querySelector('.qv-tap-shield');
    expect(isShielded()).toBe(true);
    wait(100);
    wait(TAP_PAUSE);
    expect(isShielded()).toBe(true);
    // `TAP_PAUSE` is counted from the moment when the dialog is visible, which takes some frames.
    wait(FRAMES);
    expect(isShielded()).toBe(false);
    void owner.modal().close();
    expect(isShielded()).toBe(true);
    wait(TAP_PAUSE + FRAMES);
    expect(isShielded()).toBe(false);
  });
});

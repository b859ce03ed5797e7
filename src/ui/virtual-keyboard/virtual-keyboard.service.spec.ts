import { TestBed } from '@angular/core/testing';
import { installation } from '../../environments/installation';
import { SystemKeyboardBlocker } from './system-keyboard-blocker.service';
import { KeyboardType, VirtualKeyboardService } from './virtual-keyboard.service';

describe('the on-screen keyboard', () => {
  let keyboard: VirtualKeyboardService;
  const newField = () => ({
    addChar: vi.fn(),
    removeLastChar: vi.fn(),
    clear: vi.fn(),
    setValue: vi.fn(),
    close: vi.fn(),
  });
  let field: ReturnType<typeof newField>;

  beforeEach(() => {
    field = newField();
    document.body.innerHTML = `
      <p class="elsewhere"></p>
      <button class="qv-overlay"></button>
      <div class="keypad-keys"><button><img /></button></div>
      <iframe src="https://games.example/play"></iframe>`;
    keyboard = TestBed.inject(VirtualKeyboardService);
  });

  const tap = (selector: string) => document.querySelector<HTMLElement>(selector)?.click();
  const hear = (
    action: string,
    origin: string,
    source: Window | null = document.querySelector('iframe')!.contentWindow,
  ) => window.dispatchEvent(new MessageEvent('message', { data: { action }, origin, source }));

  it('stays open for taps on its keys and closes at any other tap', () => {
    keyboard.onFocus(field);
    tap('.keypad-keys img');
    expect(keyboard.currentElement()).toBe(field);
    for (const [index, elsewhere] of ['.elsewhere', '.qv-overlay'].entries()) {
      keyboard.onFocus(field);
      tap(elsewhere);
      expect([keyboard.currentElement(), keyboard.currentKeyboardType()]).toEqual([undefined, undefined]);
      expect(field.close).toHaveBeenCalledTimes(index + 1);
    }
  });

  it('sends its keys only to a framed page that the app has opened, and to no other window', () => {
    for (const [origin, source] of [
      ['https://elsewhere.example'],
      ['https://games.example', window],
      ['https://games.example', null],
    ] as const) {
      hear('openKeyboard', origin, source);
      expect(keyboard.currentElement()).toBeUndefined();
    }
    const frame = document.querySelector('iframe')!.contentWindow!;
    const post = vi.spyOn(frame, 'postMessage').mockImplementation(() => undefined);
    hear('openKeyboard', 'https://games.example');
    expect(keyboard.currentKeyboardType()).toBe(KeyboardType.Keypad);
    keyboard.currentElement()?.addChar('7');
    expect(post).toHaveBeenCalledWith(
      { action: 'characterPressed', data: { character: '7' } },
      'https://games.example',
    );
  });

  it('also sends its keys to a game to which the frame was redirected', () => {
    installation.frames = ['https://provider.example/games/', 'https://*.wild.example'];
    onTestFinished(() => void delete installation.frames);
    hear('openKeyboard', 'https://a.wild.example');
    hear('openKeyboard', 'https://provider.example', window);
    expect(keyboard.currentElement()).toBeUndefined();
    hear('openKeyboard', 'https://provider.example');
    expect(keyboard.currentKeyboardType()).toBe(KeyboardType.Keypad);
  });

  it("doesn't let a framed page close it while a field of the app's own is in use", () => {
    keyboard.onFocus(field);
    hear('closeKeyboard', 'https://games.example');
    expect(keyboard.currentElement()).toBe(field);
  });

  it('types into a text field as a real keyboard would, until the field is removed', async () => {
    TestBed.inject(SystemKeyboardBlocker);
    document.body.innerHTML = '<form><input inputmode="numeric" /><input maxlength="5" value="kt" /></form>';
    const [pin, name] = [...document.querySelectorAll('input')] as [HTMLInputElement, HTMLInputElement];
    pin.focus();
    expect([keyboard.currentKeyboardType(), pin.inputMode, pin.autocomplete]).toEqual([
      KeyboardType.Pinpad,
      'none',
      'off',
    ]);

    const typed = vi.fn();
    name.addEventListener('input', () => typed(name.value));
    name.focus();
    expect(keyboard.currentKeyboardType()).toBe(KeyboardType.Alpha);
    name.setSelectionRange(1, 1);
    keyboard.charClicked('ą');
    keyboard.shiftClicked();
    keyboard.charClicked('ź');
    keyboard.currentElement()?.left?.();
    keyboard.currentElement()?.removeLastChar();
    keyboard.currentElement()?.right?.();
    for (const sign of '123') keyboard.charClicked(sign);
    expect(typed.mock.calls.flat()).toEqual(['kąt', 'kąŹt', 'kŹt', 'kŹ1t', 'kŹ12t']);

    name.remove();
    await vi.waitFor(() => expect(keyboard.currentElement()).toBeUndefined());
  });

  it('closes at the first Escape and leaves the next one to the dialog below', () => {
    TestBed.inject(SystemKeyboardBlocker);
    keyboard.onFocus(field);
    const press = () =>
      document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }));
    expect([press(), keyboard.currentElement()]).toEqual([false, undefined]);
    expect(press()).toBe(true);
  });
});

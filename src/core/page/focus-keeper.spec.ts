import { ApplicationRef, Injector, afterNextRender } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { FocusKeeper } from './focus-keeper.service';

describe('FocusKeeper', () => {
  let page: HTMLElement;
  const find = (selector: string) => page.querySelector<HTMLButtonElement>(selector)!;
  const draw = () => {
    const injector = TestBed.inject(Injector);
    afterNextRender(() => undefined, { injector });
    injector.get(ApplicationRef).tick();
    return document.activeElement;
  };

  beforeEach(() => {
    page = document.body.appendChild(document.createElement('main'));
    page.innerHTML = `<h1>Wpłata</h1><form><p><input></p><button type="button">Potwierdź</button></form><a href="#">Dalej</a>`;
    TestBed.inject(FocusKeeper);
    find('button').focus();
  });
  afterEach(() => page.remove());

  it('moves the focus to what has replaced a button', () => {
    find('button').click();
    find('form').outerHTML = '<section>Przyjęte</section>';
    expect(draw()).toBe(find('section'));
  });

  it('returns the focus to a button that was disabled during its request', () => {
    const button = find('button');
    button.click();
    button.disabled = true;
    button.blur();
    expect(draw()).toBe(document.body);
    button.disabled = false;
    expect(draw()).toBe(button);
  });

  it('moves the focus to the field in error when a form is refused', () => {
    find('button').click();
    find('p').className = 'is-alerted';
    expect(draw()).toBe(find('input'));
  });

  it('leaves the focus in the field in error where "Enter" submitted the form, even once it is corrected', () => {
    find('p').className = 'is-alerted';
    find('p').insertAdjacentHTML('afterend', '<div class="is-alerted"><input type="checkbox"></div>');
    find('input').focus();
    // When "Enter" is pressed in a field, the browser clicks the form's button.
    find('button').click();
    expect(draw()).toBe(find('input'));
    find('p').className = '';
    expect(draw()).toBe(find('input'));
  });

  it('moves the focus to the fields that a button has opened', () => {
    find('button').click();
    find('p').insertAdjacentHTML('beforeend', '<input name="limit">');
    find('button').outerHTML = '<button>Zapisz</button>';
    expect(draw()).toBe(find('[name=limit]'));
  });

  it('returns the focus from a dialog to what has replaced the button that opened it', () => {
    find('button').click();
    page.insertAdjacentHTML('beforeend', '<section role="dialog"><button id="close">Zamknij</button></section>');
    find('#close').focus();
    find('button').outerHTML = '<button id="next">Ustaw Limit</button>';
    expect(draw()).toBe(find('#close'));
    find('#close').click();
    find('section').remove();
    expect(draw()).toBe(find('#next'));
  });

  it("doesn't move the focus after a click by mouse or finger", () => {
    find('button').dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 }));
    find('form').remove();
    expect(draw()).toBe(document.body);
  });
});

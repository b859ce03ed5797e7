import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { onAppResume } from './on-app-resume';

it('refreshes each time the page is shown again, until the component is destroyed', () => {
  const refresh = vi.fn();
  @Component({ template: '' })
  class Screen {
    constructor() {
      onAppResume(refresh);
    }
  }
  const hidden = vi.spyOn(document, 'hidden', 'get');
  const turn = (isHidden: boolean) => {
    hidden.mockReturnValue(isHidden);
    document.dispatchEvent(new Event('visibilitychange'));
  };
  const screen = TestBed.createComponent(Screen);
  turn(true);
  turn(false);
  turn(true);
  turn(false);
  screen.destroy();
  turn(true);
  turn(false);
  expect(refresh).toHaveBeenCalledTimes(2);
});

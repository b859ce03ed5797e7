import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ExternalCommunication } from './external-communication';
import { onAppResume } from './on-app-resume';

class Peer extends ExternalCommunication {
  readonly heights: unknown[] = [];
  externalResize(data: { height: number }) {
    this.heights.push(data.height);
  }
}

it('takes messages of its own origin that it has a method for', () => {
  const peer = new Peer();
  const send = (data: unknown, origin = location.origin) =>
    window.dispatchEvent(new MessageEvent('message', { data, origin }));
  const resize = peer.prepareMessage('Resize', { height: 5 });
  send(resize);
  send(resize, 'https://elsewhere.example');
  for (const unusable of ['', 'no json', 'null', '{"action":"Unknown"}', { action: 'Resize' }]) send(unusable);
  peer.removeListener();
  send(resize);
  expect(peer.heights).toEqual([5]);
});

it('refreshes each time the page comes back, while the component lives', () => {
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

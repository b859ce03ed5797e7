import { ExternalCommunication } from './external-communication';

class Peer extends ExternalCommunication {
  readonly heights: unknown[] = [];
  externalResize(data: { height: number }) {
    this.heights.push(data.height);
  }
}

it('handles only window messages from the app’s own origin, and only actions that it has a method for', () => {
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

import { TestBed } from '@angular/core/testing';
import { installation } from '../environments/installation';
import { LiveChatService } from './live-chat.service';
import { PlayerSession } from './player-session';

it('the live chat opens on the next tap after a failed load, uses the installation’s button, and closes when its player leaves', async () => {
  installation.liveChat = { scriptUrl: 'https://chat.test/widget.js', buttonId: 'b7' };
  const chat = TestBed.inject(LiveChatService);
  const script = () => document.head.querySelector<HTMLScriptElement>('script[src="https://chat.test/widget.js"]');
  const calls: unknown[] = [];

  const first = chat.open();
  script()?.onerror?.('');
  await first;
  expect([calls, script()]).toEqual([[], null]);

  const second = chat.open();
  globalThis.LiveAgent = {
    createButton: (id, element) => {
      calls.push(id, element === script(), element?.id);
      return { onClick: () => calls.push('opened') };
    },
    instance: { isMobileBrowser: false, closeOpenedWidget: () => calls.push('closed the other') },
  };
  script()?.onload?.(new Event('load'));
  await second;
  expect(calls).toEqual(['b7', true, 'la_x2s6df8d', 'opened', 'closed the other']);

  const widget = document.body.appendChild(document.createElement('p'));
  const session = TestBed.inject(PlayerSession);
  session.change('gracz');
  session.identified$.next('gracz');
  expect(widget.isConnected, 'after the guest’s login').toBe(true);
  session.identified$.next(undefined);
  session.change();
  expect(widget.isConnected, 'after the end of his session').toBe(false);

  script()?.remove();
  installation.liveChat = globalThis.LiveAgent = undefined;
});

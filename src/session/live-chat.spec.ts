import { TestBed } from '@angular/core/testing';
import { installation } from '../environments/installation';
import { LiveChatService } from './live-chat.service';

it('opens at the tap after a failed load, with the installation’s button', async () => {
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
      calls.push(id, element === script());
      return { onClick: () => calls.push('opened') };
    },
    instance: { isMobileBrowser: false, closeOpenedWidget: () => calls.push('closed the other') },
  };
  script()?.onload?.(new Event('load'));
  await second;
  expect(calls).toEqual(['b7', true, 'opened', 'closed the other']);

  script()?.remove();
  installation.liveChat = globalThis.LiveAgent = undefined;
});

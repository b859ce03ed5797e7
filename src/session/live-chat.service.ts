import { DOCUMENT, Service, inject } from '@angular/core';
import { config } from '../environments/config';
import { installation } from '../environments/installation';
import { lazyCode } from '../core/page/lazy-code';
import { ScriptService } from '../core/page/script.service';
import { AppType } from '../records/app.enums';
import { PlayerSession } from './player-session';

interface ChatButton {
  onClick(): void;
}

declare global {
  /** Defined by the chat's own script. */
  var LiveAgent:
    | {
        createButton(buttonId: string, element: Element | null): ChatButton;
        instance: { isMobileBrowser: boolean; closeOpenedWidget(): void };
      }
    | undefined;
}

/** The id by which the chat's script finds its own element, and so the server that it comes from. */
const SCRIPT_ID = 'la_x2s6df8d';

/** Elements that the app itself adds to the body, beside its root views. */
const OWN = '[class^="qv-"], [class^="cdk-"]';

/**
 * The operator's live chat, an outside widget that the installation names. A player's chat closes when he leaves, as he
 * may have written anything into it; a guest who logs in keeps his. Terminals have none: their keyboard would cover it.
 */
@Service()
export class LiveChatService {
  readonly isOffered = !!installation.liveChat && config.app !== AppType.terminal;
  private readonly document = inject(DOCUMENT);
  private readonly scripts = inject(ScriptService);
  private readonly button = lazyCode(() => this.makeButton());
  /** The body's elements that were there before the chat. */
  private readonly others = new Set<Element>();

  constructor() {
    const session = inject(PlayerSession);
    // Whether a player was logged in before `changed$` emits: by then `player()` is already the next one.
    let wasPlayerHere = session.player() !== undefined;
    session.named$.subscribe((player) => (wasPlayerHere ||= player !== undefined));
    session.changed$.subscribe(() => {
      if (wasPlayerHere) this.end();
      wasPlayerHere = false;
    });
  }

  /** Called by the page that offers the chat, so that a tap finds it ready. */
  prepare(): void {
    if (this.isOffered) void this.button.prepare();
  }

  async open(): Promise<void> {
    const button = await this.button.loadForTap();
    button?.onClick();
    if (button) globalThis.LiveAgent?.instance.closeOpenedWidget();
  }

  /** Closes the chat and removes its elements: the chat's own method to close it would keep what was written. */
  private end(): void {
    if (!globalThis.LiveAgent) return;
    globalThis.LiveAgent.instance.closeOpenedWidget();
    for (const element of [...this.document.body.children])
      if (!this.others.has(element) && !element.matches(OWN)) element.remove();
  }

  private async makeButton(): Promise<ChatButton> {
    const { scriptUrl = '', buttonId = '' } = installation.liveChat ?? {};
    for (const element of this.document.body.children) this.others.add(element);
    this.scripts.addScript('live-chat', scriptUrl, SCRIPT_ID);
    const [script] = await this.scripts.load('live-chat');
    const chat = globalThis.LiveAgent;
    if (!script?.loaded || !chat) throw new Error(`no live chat from ${scriptUrl}`);
    chat.instance.isMobileBrowser = true;
    return chat.createButton(buttonId, this.document.getElementById(SCRIPT_ID));
  }
}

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

/** By it the chat's script finds its own element, and so its host. */
const SCRIPT_ID = 'la_x2s6df8d';

/** What the app itself puts beside its root views. */
const OWN = '[class^="qv-"], [class^="cdk-"]';

/**
 * The operator's live chat, an outside widget that the installation names. It ends with its player, who may have written
 * anything into it; a guest who logs in keeps it. Terminals have none: their keyboard would cover it.
 */
@Service()
export class LiveChatService {
  readonly isOffered = !!installation.liveChat && config.app !== AppType.terminal;
  private readonly document = inject(DOCUMENT);
  private readonly scripts = inject(ScriptService);
  private readonly button = lazyCode(() => this.makeButton());
  /** Stood there before the widget. */
  private readonly others = new Set<Element>();

  constructor() {
    const session = inject(PlayerSession);
    // At a change `player()` is the next one already, and the end of a session has been told before it.
    let wasPlayerHere = session.player() !== undefined;
    session.named$.subscribe((player) => (wasPlayerHere ||= player !== undefined));
    session.changed$.subscribe(() => {
      if (wasPlayerHere) this.end();
      wasPlayerHere = false;
    });
  }

  /** For the page that offers the chat: a tap then finds it ready. */
  prepare(): void {
    if (this.isOffered) void this.button.prepare();
  }

  async open(): Promise<void> {
    const button = await this.button.want();
    button?.onClick();
    if (button) globalThis.LiveAgent?.instance.closeOpenedWidget();
  }

  /** The widget has no word for it that also empties it. */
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

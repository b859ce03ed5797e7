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

/** Id of the chat's `<script>` element. The chat's script looks for it to learn which server it was loaded from. */
const SCRIPT_ID = 'la_x2s6df8d';

/** CSS selector for the elements that the app itself adds to the body. */
const OWN = '[class^="qv-"], [class^="cdk-"]';

/**
 * The operator's live chat, a third-party widget. When a player's session ends, his chat is closed, so that the next
 * person can't read it. Terminals have no chat, because the on-screen keyboard would cover it.
 */
@Service()
export class LiveChatService {
  readonly isOffered = !!installation.liveChat && config.app !== AppType.terminal;
  private readonly document = inject(DOCUMENT);
  private readonly scripts = inject(ScriptService);
  private readonly button = lazyCode(() => this.makeButton());
  /** Elements that were in the body before the chat was loaded. They stay when the chat is removed. */
  private readonly others = new Set<Element>();

  constructor() {
    const session = inject(PlayerSession);
    // The chat must be closed when a player logs out, because the next person could read it. At that moment
    // `session.player()` is already undefined, so this variable remembers whether a player was logged in. A guest who
    // logs in keeps his chat.
    let wasPlayerHere = session.player() !== undefined;
    session.identified$.subscribe((player) => (wasPlayerHere ||= player !== undefined));
    session.changed$.subscribe(() => {
      if (wasPlayerHere) this.end();
      wasPlayerHere = false;
    });
  }

  /** Loads the chat in advance, so that it opens at the player's first tap. */
  prepare(): void {
    if (this.isOffered) void this.button.prepare();
  }

  async open(): Promise<void> {
    const button = await this.button.loadForTap();
    button?.onClick();
    if (button) globalThis.LiveAgent?.instance.closeOpenedWidget();
  }

  /**
   * Closes the chat and removes its elements. If it were only closed, the conversation would still be there for the
   * next person.
   */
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

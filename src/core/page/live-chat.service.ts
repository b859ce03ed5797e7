import { DOCUMENT, Service, inject } from '@angular/core';
import { installation } from '../../environments/installation';
import { lazyCode } from './lazy-code';
import { ScriptService } from './script.service';

interface ChatButton {
  onClick(): void;
}

declare global {
  /** Defined by the chat's own script. */
  var LiveAgent:
    | {
        createButton(buttonId: string, element: Element | undefined): ChatButton;
        instance: { isMobileBrowser: boolean; closeOpenedWidget(): void };
      }
    | undefined;
}

/** The operator's live chat, an outside widget that the installation names. */
@Service()
export class LiveChatService {
  readonly isOffered = !!installation.liveChat;
  private readonly document = inject(DOCUMENT);
  private readonly scripts = inject(ScriptService);
  private readonly button = lazyCode(() => this.makeButton());

  /** For the page that offers the chat: a tap then finds it ready. */
  prepare(): void {
    if (this.isOffered) void this.button.prepare();
  }

  async open(): Promise<void> {
    const button = await this.button.want();
    button?.onClick();
    if (button) globalThis.LiveAgent?.instance.closeOpenedWidget();
  }

  private async makeButton(): Promise<ChatButton> {
    const { scriptUrl = '', buttonId = '' } = installation.liveChat ?? {};
    this.scripts.addScript('live-chat', scriptUrl);
    const [script] = await this.scripts.load('live-chat');
    const chat = globalThis.LiveAgent;
    if (!script?.loaded || !chat) throw new Error(`no live chat from ${scriptUrl}`);
    chat.instance.isMobileBrowser = true;
    return chat.createButton(
      buttonId,
      [...this.document.scripts].find(({ src }) => src === scriptUrl),
    );
  }
}

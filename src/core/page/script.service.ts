import { DOCUMENT, Service, inject } from '@angular/core';
import { installation } from '../../environments/installation';

export interface LoadedScript {
  script: string;
  loaded: boolean;
  status: 'Loaded' | 'Already Loaded';
}

interface Entry {
  address?: string;
  text?: string;
  loading?: Promise<boolean>;
  isLoaded?: boolean;
}

/** Loads outside page scripts, each once a run. */
@Service()
export class ScriptService {
  private readonly document = inject(DOCUMENT);
  private readonly entries = new Map<string, Entry>([
    ['liveAgentMobile', { text: liveChatLoader() }],
    ['liveAgentMobile-Quorvacom', { text: liveChatLoader() }],
  ]);

  /** Registers an entry. One that hasn't loaded yet takes the new address and text. */
  addScript(name: string, address?: string, text?: string): void {
    const entry = this.entries.get(name);
    if (!entry?.isLoaded && !entry?.loading) this.entries.set(name, { address, text });
  }

  load(...names: string[]): Promise<LoadedScript[]> {
    return Promise.all(names.map((name) => this.loadOne(name)));
  }

  private async loadOne(script: string): Promise<LoadedScript> {
    const entry = this.entries.get(script);
    if (entry?.isLoaded) return { script, loaded: true, status: 'Already Loaded' };
    if (!entry) return { script, loaded: false, status: 'Loaded' };
    // Two screens may ask for it at the same time.
    entry.loading ??= this.insert(entry);
    entry.isLoaded = await entry.loading;
    entry.loading = undefined;
    return { script, loaded: entry.isLoaded, status: 'Loaded' };
  }

  private insert({ address, text }: Entry): Promise<boolean> {
    if (!address && !text) return Promise.resolve(false);
    const element = this.document.createElement('script');
    if (text) element.text = text;
    if (!address) {
      // A text runs when it is inserted and reports nothing.
      this.document.head.append(element);
      return Promise.resolve(true);
    }
    return new Promise((resolve) => {
      element.onload = () => resolve(true);
      element.onerror = () => {
        element.remove();
        resolve(false);
      };
      element.src = address;
      this.document.head.append(element);
    });
  }
}

/** The chat's script creates the page's `LiveAgent`; the help page opens the chat through `chatButton`. */
function liveChatLoader(): string | undefined {
  const chat = installation.liveChat;
  if (!chat) return undefined;
  return `var chatButton;
(function () {
  var widget = document.createElement('script');
  widget.id = 'la_x2s6df8d';
  widget.async = true;
  widget.src = ${JSON.stringify(chat.scriptUrl)};
  widget.onload = function () {
    LiveAgent.instance.isMobileBrowser = true;
    chatButton = LiveAgent.createButton(${JSON.stringify(chat.buttonId)}, widget);
  };
  document.head.appendChild(widget);
})();`;
}

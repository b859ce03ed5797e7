import { environment } from '../../environments/environment';
import type { ExternalMessage } from '../../records/external-message.model';

type Handler = (data: unknown) => unknown;

/**
 * The app's origin. On the phone the page is a local file, which has no origin, so the operator's site is used instead.
 */
export const ownOrigin = (page: Pick<Location, 'protocol' | 'origin'> = location): string =>
  (page.protocol === 'file:' && URL.parse(environment.gatewaysUrl.cms)?.origin) || page.origin;

/**
 * Base class for exchanging messages with another window. The action "Foo" calls the subclass's method `externalFoo`.
 */
export abstract class ExternalCommunication {
  readonly functionPrefix = 'external';
  protected acceptedOrigin = ownOrigin();

  private readonly listener = (event: MessageEvent) => this.listenerFunction(event);

  constructor() {
    this.initListener();
  }

  initListener(): void {
    window.addEventListener('message', this.listener);
  }

  removeListener(): void {
    window.removeEventListener('message', this.listener);
  }

  listenerFunction(event: MessageEvent): void {
    if (event.origin !== this.acceptedOrigin || !event.data) return;
    const { action, data } = this.parseRecivedMessage(event.data);
    if (action && this.hasAction(action)) this.runAction(action, data);
  }

  /** The browser delivers the message only if `target` shows a page of the app's own origin. */
  sendMessage(target: Window, action: string, data?: unknown): void {
    target.postMessage(this.prepareMessage(action, data), ownOrigin());
  }

  hasAction(action: string): boolean {
    return typeof this.handlerOf(action) === 'function';
  }

  runAction(action: string, data: unknown): unknown {
    return this.handlerOf(action)?.call(this, data);
  }

  prepareMessage(action: string, data?: unknown): string {
    return JSON.stringify({ action, data } satisfies ExternalMessage);
  }

  parseRecivedMessage(text: unknown): Partial<ExternalMessage> {
    try {
      return (JSON.parse(String(text)) as Partial<ExternalMessage> | null) ?? {};
    } catch {
      return {};
    }
  }

  private handlerOf(action: string): Handler | undefined {
    return (this as unknown as Record<string, Handler | undefined>)[this.functionPrefix + action];
  }
}

import { Service } from '@angular/core';
import { environment } from '../../environments/environment';
import type { Match } from '../../records/match.model';
import { SoftnetService, type Tracker } from '../../sports/visualizations/softnet.service';

interface ResizeMessage {
  eventName?: string;
  eventData?: { height?: { total?: number } };
}

/**
 * The match tracker's script doesn't run on a local page such as the phone app's. So it runs on a page of the
 * operator's site, inside an iframe.
 */
@Service()
export class MobileSoftnetService extends SoftnetService {
  private iframeConnectionsCounter = 0;

  override async initialize(element: HTMLElement, match: Match): Promise<Tracker> {
    const { url, id, configId } = await this.trackerOf(match);
    const message = {
      url,
      trackerName: 'tracker1',
      id,
      configId,
      additionalConfig: { lang: this.lang },
      iframeId: `iframeId-${++this.iframeConnectionsCounter}`,
    };
    const bridgePage = environment.mobileApp.softnetUrl;
    const { origin } = new URL(bridgePage);
    const frame = document.createElement('iframe');
    frame.title = 'Tracker';
    frame.src = bridgePage;
    frame.addEventListener('load', () => frame.contentWindow?.postMessage(message, origin));
    const resize = (event: MessageEvent<ResizeMessage | null>) => {
      if (!frame.contentWindow || event.source !== frame.contentWindow || event.origin !== origin) return;
      const height = Number(event.data?.eventData?.height?.total);
      if (event.data?.eventName === 'resize' && height) frame.style.height = `${height}px`;
    };
    addEventListener('message', resize);
    element.append(frame);
    return {
      remove() {
        // Without this the window would keep the iframe and the whole match page in memory.
        removeEventListener('message', resize);
        frame.remove();
      },
    };
  }
}

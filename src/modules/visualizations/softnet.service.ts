/*
 * Puts an external match tracker into an element of the page. `trackerOf` first works out the
 * address and ids from the server's settings and from whether the match is live. The script is
 * then registered and loaded, and only after that is the global it provides read. The layout is
 * chosen once per call, so resizing the page later doesn't change a tracker already drawn.
 */
import { Service, inject } from '@angular/core';
import { config } from '../../environments/config';
import { ScriptService } from '../core/page/script.service';
import { SettingsService } from '../core/sportsbook/settings.service';
import type { Match } from '../shared/models/match.model';
import type { TrackerSettings } from '../shared/models/system-settings.model';

/** Pages narrower than this get the tracker's layout for phones. */
const MOBILE_WIDTH = 1015;

type Generator = new () => {
  create(element: HTMLElement, name: string, id: unknown, configId: unknown, extra: { lang: string }): unknown;
};

declare global {
  var Softnetsport: { LSP: { Generator: Generator } } | undefined;
  /** A shop terminal's host program opens the upper display with it. */
  var TerminalAuxScreenUrl: unknown;
}

/** The outside match tracker. */
@Service()
export class SoftnetService {
  protected readonly settingsService = inject(SettingsService);
  private readonly scriptService = inject(ScriptService);

  /** Gives what takes the tracker away again, or nothing when its script can't be had. */
  async initialize(element: HTMLElement, match: Match): Promise<unknown> {
    const { name, id, configId, url } = await this.trackerOf(match);
    // Live and upcoming matches register under separate names, such as "sofnet-liveVisualisation".
    // `load` below must use exactly the same spelling.
    this.scriptService.addScript(`sofnet-${name}`, url);
    const [script] = await this.scriptService.load(`sofnet-${name}`);
    const tracker = globalThis.Softnetsport;
    // Both are checked, as a script can load without having set the global that the next step
    // needs.
    if (!script?.loaded || !tracker) {
      console.error(`cannot load the match tracker: ${url}`);
      return undefined;
    }
    return new tracker.LSP.Generator().create(element, 'tracker1', id, configId, { lang: this.lang });
  }

  getSoftnetConfigId(settings?: TrackerSettings): string | number {
    // The terminal's display comes before the width check, so its layout applies at any width.
    if (globalThis.TerminalAuxScreenUrl) return settings?.terminalConfigId ?? 0;
    // A page 1014 pixels wide gets the phone layout, one of 1015 the normal one. A missing id
    // becomes 0 in either case.
    if (document.body.clientWidth < MOBILE_WIDTH) return settings?.mobileConfigId ?? 0;
    return settings?.configId ?? 0;
  }

  protected get lang(): string {
    return config.locale || 'en';
  }

  protected async trackerOf(match: Match) {
    const name = match.isLive ? 'liveVisualisation' : 'preVisualisation';
    const settings = (await this.settingsService.getSettings()).integrations[name];
    return {
      name,
      url: `${settings?.baseUrl}?auto_init=false`,
      id: match.isLive ? match.livescoreproId : match.scoreframeId,
      configId: this.getSoftnetConfigId(settings),
    };
  }
}

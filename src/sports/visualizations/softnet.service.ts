import { Service, inject } from '@angular/core';
import { config } from '../../environments/config';
import { terminalHost } from '../../native/terminal-host';
import { ScriptService } from '../../core/page/script.service';
import { SettingsService } from '../../core/sportsbook/settings.service';
import type { Match } from '../../records/match.model';
import type { TrackerSettings } from '../../records/system-settings.model';

/** On pages narrower than this, in pixels, the match tracker uses its layout for phones. */
const MOBILE_WIDTH = 1015;

/** Whether the external tracker covers the match. `scoreframeId` is valid only before the match starts. */
export const hasTrackerId = ({ isLive, livescoreproId, scoreframeId }: Match): boolean =>
  !!(livescoreproId || (!isLive && scoreframeId));

/** A match tracker that has been added to the page. */
export interface Tracker {
  remove(): void;
}

type Generator = new () => {
  create(element: HTMLElement, name: string, id: unknown, configId: unknown, extra: { lang: string }): Tracker;
};

declare global {
  var Softnetsport: { LSP: { Generator: Generator } } | undefined;
}

/** The external match tracker. */
@Service()
export class SoftnetService {
  protected readonly settingsService = inject(SettingsService);
  private readonly scriptService = inject(ScriptService);

  /** Adds a tracker to the page. Returns undefined if the tracker's script can't be loaded or fails. */
  async initialize(element: HTMLElement, match: Match): Promise<Tracker | undefined> {
    const { name, id, configId, url } = await this.trackerOf(match);
    this.scriptService.addScript(`sofnet-${name}`, url);
    const [script] = await this.scriptService.load(`sofnet-${name}`);
    try {
      if (!script?.loaded || !globalThis.Softnetsport) throw new Error('its script has not loaded');
      const generator = new globalThis.Softnetsport.LSP.Generator();
      return generator.create(element, 'tracker1', id, configId, { lang: this.lang });
    } catch (error) {
      console.error(`no match tracker from ${url}`, error);
      return undefined;
    }
  }

  getSoftnetConfigId(settings: TrackerSettings): string | number {
    if (terminalHost.TerminalAuxScreenUrl) return settings.terminalConfigId || 0;
    if (document.body.clientWidth < MOBILE_WIDTH) return settings.mobileConfigId || 0;
    return settings.configId || 0;
  }

  protected get lang(): string {
    return config.locale || 'en';
  }

  protected async trackerOf(match: Match) {
    const name = match.isLive ? 'liveVisualisation' : 'preVisualisation';
    const settings = (await this.settingsService.getSettings()).integrations[name];
    if (!settings) throw new Error(`the settings name no tracker for ${name}`);
    return {
      name,
      url: `${settings.baseUrl}?auto_init=false`,
      id: match.isLive ? match.livescoreproId : match.scoreframeId,
      configId: this.getSoftnetConfigId(settings),
    };
  }
}

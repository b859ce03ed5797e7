import { LocationStrategy } from '@angular/common';
import { DOCUMENT, Service, inject, signal } from '@angular/core';
import { Subject } from 'rxjs';
import { uuid } from '../../core/requests/uuid';
import { SettingsService } from '../../core/sportsbook/settings.service';
import { config } from '../../environments/config';
import { environment } from '../../environments/environment';
import { hostWith, terminalHost } from '../../native/terminal-host';
import { DisplayKind } from '../../records/app.enums';
import { DisplayLink } from '../../session/ports';
import { type TopDisplayEnvelope, type TopDisplayRecord, TopDisplayScreen } from './top-display-message';
import { TopDisplayTransceiver } from './top-display-transceiver.service';

const NEXT_TRY = 60_000;

interface TopDisplayReceivedMessage {
  message: TopDisplayEnvelope;
  /** JSON text of a `TopDisplayMessage`. */
  data: string;
  response(text: string): void;
}

/** Connects a terminal's two displays. The main display opens the top display and tells it what to show. */
@Service()
export class TopDisplayService extends DisplayLink {
  readonly message = new Subject<TopDisplayReceivedMessage>();
  readonly actions = TopDisplayScreen;
  private readonly lotteryAddress = signal<string | null>(null);

  private readonly transceiver = inject(TopDisplayTransceiver);
  private readonly settingsService = inject(SettingsService);
  private readonly locationStrategy = inject(LocationStrategy);
  private readonly document = inject(DOCUMENT);
  private isOtherReady = true;
  /** The last message to the top display. It is sent again whenever the top display restarts. */
  private last?: string;
  private nextTry?: ReturnType<typeof setTimeout>;

  constructor() {
    super();
    this.transceiver.received.subscribe((envelope) => this.receive(envelope));
  }

  get lotteryUrl(): string | null {
    return this.lotteryAddress();
  }

  isAvailableAPI(): boolean {
    return !!hostWith('TerminalAuxScreenUrl', 'TerminalSendMessage');
  }

  /** Makes this window the main display, and opens the top display. */
  override initMainDisplay(): void {
    this.currentDisplay.next(DisplayKind.MAIN);
    if (!this.isAvailableAPI()) return;
    this.isOtherReady = false;
    const locale = config.locale === 'sr' ? 'me' : config.locale;
    const path = this.locationStrategy.prepareExternalUrl(`/${locale}${environment.terminal.topDisplayUrl}`);
    void this.openTopDisplay(this.document.location.origin + path);
  }

  /** Makes this window the top display, and tells the main display that it is ready. */
  initTopDisplay(): void {
    this.currentDisplay.next(DisplayKind.TOP);
    this.isOtherReady = true;
    this.sendRecord({ status: 'ready' });
  }

  override send(payload: string): void {
    this.last = payload;
    if (this.isOtherReady) this.sendRecord({ message: payload });
  }

  private async openTopDisplay(address: string): Promise<void> {
    // Cancels an earlier retry. Otherwise, retries would add up, because the top display is opened again after each
    // virtual game.
    clearTimeout(this.nextTry);
    try {
      await terminalHost.TerminalAuxScreenUrl!(address);
    } catch (error) {
      console.error('The top display has not opened', error);
      this.nextTry = setTimeout(() => this.openTopDisplay(address), NEXT_TRY);
    }
  }

  private receive(envelope: TopDisplayEnvelope): void {
    const { status, message } = readRecord(envelope);
    if (message)
      this.message.next({
        message: envelope,
        data: message,
        response: (text) => this.sendRecord({ message: text }, envelope.uuid),
      });
    else if (status === 'ready' && this.currentDisplay.value === DisplayKind.MAIN) this.welcome();
    void this.readLotteryUrl();
  }

  private welcome(): void {
    this.isOtherReady = true;
    this.sendRecord({ status: 'ready' });
    if (this.last) this.sendRecord({ message: this.last });
  }

  private sendRecord(record: TopDisplayRecord, id = uuid()): void {
    this.transceiver.send({ uuid: id, data: JSON.stringify(record) });
  }

  private async readLotteryUrl(): Promise<void> {
    const settings = await this.settingsService.getSettings().catch(() => undefined);
    if (!settings) return;
    const address = settings.integrations?.lottery?.visualizationUrl;
    this.lotteryAddress.set(address ? `${address}&lang=${config.locale}` : null);
  }
}

function readRecord({ data }: TopDisplayEnvelope): TopDisplayRecord {
  try {
    const record = JSON.parse(data) as TopDisplayRecord | null;
    return typeof record?.message === 'string' || record?.status ? record : {};
  } catch (error) {
    console.error('A message of the other display is not readable', error);
    return {};
  }
}

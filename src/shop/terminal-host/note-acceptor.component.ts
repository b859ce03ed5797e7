import { Component, computed, inject, signal } from '@angular/core';
import { format } from 'date-fns';
import { HelperService } from '../../core/text/helper.service';
import { LocalStorageNamespace, LocalStorageService } from '../../core/device/local-storage.service';
import { uuid } from '../../core/requests/uuid';
import { type SignedDeposit, type SignedDepositData, terminalHost } from '../../native/terminal-host';
import { DeviceKeyService } from '../../session/device-key.service';
import { signWithSha1 } from '../../session/rsa';

const STORE = LocalStorageNamespace.FAKE_TERMINAL;
/** Number of banknotes that stay in the list after the server has confirmed them. A real host also keeps some. */
const KEPT = 20;
const DRAW_IN = 300;

const STATES = { enabled: 'przyjmuje', paused: 'wstrzymany', disabled: 'wyłączony' } as const;
type State = keyof typeof STATES;

/** An imitated bank-note acceptor. Like a real one, it keeps its state and its notes when the page is reloaded. */
@Component({
  selector: 'note-acceptor',
  template: `
    <button type="button" class="tab" [attr.aria-expanded]="isOpen()" (click)="isOpen.set(!isOpen())">
      Banknoty: {{ stateText() }}
    </button>
    @if (isOpen()) {
      <div class="notes">
        @for (note of notes; track note) {
          <button type="button" class="qv-btn qv-btn-sm" (click)="insert(note)">{{ note }}</button>
        }
        <output>{{ message() }}</output>
      </div>
    }
  `,
  styleUrl: './imitated-device.css',
  styles: `
    :host {
      top: 55%;
    }
    .tab {
      width: 11rem;
    }
    .notes {
      display: grid;
      grid-template-columns: repeat(3, 4rem);
      gap: var(--qv-1);
      margin-left: 2rem;
      padding: var(--qv-2);
      background: var(--qv-night);
    }
    output {
      color: var(--qv-on-night);
      grid-column: 1 / -1;
      min-height: 1.4em;
    }
  `,
})
export class NoteAcceptorComponent {
  private readonly store = inject(LocalStorageService);
  private readonly helper = inject(HelperService);
  private readonly deviceKeyService = inject(DeviceKeyService);

  protected readonly state = signal(this.store.getValue<State>(STORE, 'acceptor') ?? 'disabled');
  protected readonly notes = [10, 20, 50, 100, 200, 500];
  protected readonly isOpen = signal(false);
  protected readonly message = signal('');
  protected readonly stateText = computed(() => STATES[this.state()]);

  constructor() {
    // These notes were being drawn in when the page was closed. They are accepted now, because the customer has already
    // inserted them.
    for (const note of this.drawnIn) void this.take(note);
  }

  get deposits(): SignedDeposit[] {
    return this.store.getValue<SignedDeposit[]>(STORE, 'deposits') ?? [];
  }

  turn(state: State): void {
    this.state.set(state);
    this.store.setValue(STORE, 'acceptor', state);
  }

  protected async insert(note: number): Promise<void> {
    // A paused or disabled acceptor returns new notes. A note that is already being drawn in is still accepted.
    if (this.state() !== 'enabled') {
      this.message.set(`${note} zwrócono`);
      return;
    }
    this.message.set('…');
    const data: SignedDepositData = {
      id:
        terminalHost.TerminalSerialNumber?.() ??
        this.store.getValue<string>(STORE, 'terminalName') ??
        'default_terminal',
      utc_time: format(new Date(), 'yyyy-MM-dd HH:mm:ss'),
      deposit_value: String(note),
      transaction_id: uuid(),
      server_confirmed: false,
    };
    this.store.setValue(STORE, 'drawnIn', [...this.drawnIn, data]);
    await new Promise((resolve) => setTimeout(resolve, DRAW_IN));
    await this.take(data);
    this.message.set(`${note} przyjęto`);
  }

  async confirm(id: SignedDepositData['transaction_id']): Promise<void> {
    const known = this.deposits.find((one) => dataOf(one).transaction_id === id);
    if (!known || dataOf(known).server_confirmed) return;
    const confirmed = await this.sign({ ...dataOf(known), server_confirmed: true });
    const all = this.deposits.map((one) => (dataOf(one).transaction_id === id ? confirmed : one));
    const old = all.filter((one) => dataOf(one).server_confirmed).slice(0, -KEPT);
    this.keep(all.filter((one) => !old.includes(one)));
  }

  private get drawnIn(): SignedDepositData[] {
    return this.store.getValue<SignedDepositData[]>(STORE, 'drawnIn') ?? [];
  }

  private async take(note: SignedDepositData): Promise<void> {
    const deposit = await this.sign(note);
    const others = this.drawnIn.filter(({ transaction_id }) => transaction_id !== note.transaction_id);
    this.store.setValue(STORE, 'drawnIn', others);
    this.keep([...this.deposits, deposit]);
    terminalHost.onTerminalMoneyDepositStatus?.(this.deposits);
  }

  private keep(deposits: SignedDeposit[]): void {
    this.store.setValue(STORE, 'deposits', deposits);
  }

  private async sign(data: SignedDepositData): Promise<SignedDeposit> {
    const signed_data = this.helper.getJsonStringWithSpaces(data);
    return { signed_data, signature: await signWithSha1(signed_data, await this.deviceKeyService.signingKey()) };
  }
}

const dataOf = ({ signed_data }: SignedDeposit): SignedDepositData => JSON.parse(signed_data) as SignedDepositData;

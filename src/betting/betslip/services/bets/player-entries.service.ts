import { Service, inject } from '@angular/core';
import { LocalStorageNamespace, LocalStorageService } from '../../../../core/device/local-storage.service';
import { amountText, readAmount } from '../../../../core/money/money';

const { BETSLIP } = LocalStorageNamespace;

type TypeKey = 'type-single' | 'type-combi' | 'type-system';
export type EntryField =
  | 'totalStake'
  | 'stakePerBet'
  | 'possWinning'
  | 'stake'
  | 'betMax'
  | 'systemStakePerBet'
  | 'systemTotalStake'
  | 'clear';

type Values = Partial<Record<EntryField, string | number>>;

interface LocalChange extends Partial<Record<TypeKey, Values>> {
  lastValue?: Values;
  touched?: Partial<Record<TypeKey, true>>;
  lastChangeIn?: Partial<Record<TypeKey, EntryField | 'coupon' | null>>;
  lastChanged?: EntryField;
}

/**
 * Remembers the amounts that the player typed last, even after a restart. They are used to keep his total stake or
 * winnings when the bets change.
 */
@Service()
export class PlayerEntriesService {
  private readonly store = inject(LocalStorageService);

  constructor() {
    this.store.initialize(BETSLIP);
  }

  registerUserInputInLocalStorage(typeKey: TypeKey, field: EntryField, value: string | number = 0): void {
    const record = this.record;
    const text = amountText(readAmount(value));
    this.write({
      ...record,
      lastValue: { totalStake: 0, stakePerBet: 0, ...record.lastValue, [field]: text },
      [typeKey]: { ...record[typeKey], [field]: text },
      touched: { ...record.touched, [typeKey]: true },
      lastChangeIn: { ...record.lastChangeIn, [typeKey]: field },
      lastChanged: field,
    });
  }

  /** The amount field that the player filled in last, no matter in which bet type. */
  get lastChanged(): EntryField | undefined {
    return this.record.lastChanged;
  }

  lastValue(field: EntryField): number {
    return readAmount(this.record.lastValue?.[field]);
  }

  /**
   * Whether the last amount that the player typed for a system was the total stake. Also true if he hasn't typed any.
   */
  wasSystemTotalLast(): boolean {
    return (this.record.lastChangeIn?.['type-system'] ?? 'totalStake') === 'totalStake';
  }

  setLastSystemChange(change: 'coupon'): void {
    const record = this.record;
    this.write({ ...record, lastChangeIn: { ...record.lastChangeIn, 'type-system': change } });
  }

  private get record(): LocalChange {
    return this.store.getValue<LocalChange>(BETSLIP, 'localChange') ?? {};
  }

  private write(record: LocalChange): void {
    this.store.setValue(BETSLIP, 'localChange', record);
  }
}

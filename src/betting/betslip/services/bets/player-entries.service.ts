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
 * The amounts that the player typed last, remembered across bet types and restarts. They show what he wants: a total
 * that stays the same when bets are added or removed, or certain winnings.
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

  /** The field that the player filled last, whatever the bet type. */
  get lastChanged(): EntryField | undefined {
    return this.record.lastChanged;
  }

  lastValue(field: EntryField): number {
    return readAmount(this.record.lastValue?.[field]);
  }

  /**
   * Whether the total stake is what the player last typed for a system; true also when he hasn't typed anything there.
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

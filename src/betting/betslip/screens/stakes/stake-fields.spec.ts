import type { Type as ComponentType } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Type } from '../../../../records/betslip.enums';
import { VirtualKeyboardService } from '../../../../ui/virtual-keyboard/virtual-keyboard.service';
import { BetslipFixture } from '../../services/betslip.fixture';
import { BetsService } from '../../services/bets/bets.service';
import { BetslipSummaryCombiComponent } from '../combi/betslip-summary-combi.component';
import { BetslipSummarySingleComponent } from '../single/betslip-summary-single.component';
import { BetslipSummarySystemComponent } from '../system/betslip-summary-system.component';

describe('the stake fields of a summary', () => {
  let slip: BetslipFixture;
  let fields: () => HTMLButtonElement[];

  beforeEach(async () => {
    vi.useFakeTimers();
    // The DOM of the unit tests doesn't implement `ResizeObserver`.
    vi.stubGlobal('ResizeObserver', class { observe() {} disconnect() {} }); // prettier-ignore
    localStorage.clear();
    slip = new BetslipFixture();
    await slip.start();
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  });

  async function show(summary: ComponentType<unknown>): Promise<void> {
    const { nativeElement } = TestBed.createComponent(summary);
    fields = () => [...(nativeElement as HTMLElement).querySelectorAll<HTMLButtonElement>('.qv-stake')];
    await slip.settle();
  }
  const texts = () => fields().map((field) => field.textContent?.trim());

  async function edit(index: number, ...keys: string[]): Promise<void> {
    const keyboard = TestBed.inject(VirtualKeyboardService);
    fields()[index]?.click();
    for (const key of keys) keyboard.currentElement()?.addChar(key);
    await slip.settle();
  }
  async function leave(): Promise<void> {
    TestBed.inject(VirtualKeyboardService).close();
    await slip.settle();
  }

  it.each([
    { name: 'single', type: Type.Single, summary: BetslipSummarySingleComponent },
    { name: 'combi', type: Type.Combi, summary: BetslipSummaryCombiComponent },
    { name: 'system', type: Type.System, summary: BetslipSummarySystemComponent },
  ])('change nothing when they are closed before anything was typed ($name)', async ({ type, summary }) => {
    await slip.holds(type, [2, 3]);
    TestBed.inject(BetsService).updateSilently(() => ({ stake: 7 }));
    await show(summary);
    const before = [texts(), localStorage.getItem('betslip')];
    for (const index of fields().keys()) {
      await edit(index);
      await leave();
    }
    expect([texts(), localStorage.getItem('betslip')]).toEqual(before);
  });

  it('show what is typed, and afterwards what is staked', async () => {
    await slip.holds(Type.Single, [2, 3, 4]);
    await show(BetslipSummarySingleComponent);
    await edit(1, '1', '0');
    expect(texts()).toEqual(['-', '10', '26.37 PLN']);
    await leave();
    expect(texts()).toEqual(['-', '9.99 PLN', '26.37 PLN']);
  });

  it('take the first digit or point in place of an amount that was not typed, and edit it otherwise', async () => {
    await slip.holds(Type.Single, [2, 3]);
    await show(BetslipSummarySingleComponent);
    await edit(0, '2', '0');
    await leave();
    const field = () => TestBed.inject(VirtualKeyboardService).currentElement()!;
    const edits: [string, () => void][] = [
      ['35.5', () => [...'35.5'].forEach((key) => field().addChar(key))],
      ['.5', () => [...'.5'].forEach((key) => field().addChar(key))],
      ['20.07', () => (field().removeLastChar(), field().addChar('7'))],
      ['7', () => (field().setValue('50.00'), field().addChar('7'))],
    ];
    for (const [text, act] of edits) {
      await edit(0);
      expect(texts()[0]).toBe('20.00');
      act();
      await slip.settle();
      expect(texts()[0]).toBe(text);
      field().setValue('20');
      await leave();
    }
  });
});

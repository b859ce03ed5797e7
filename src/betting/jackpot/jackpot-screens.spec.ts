/*
 * Renders the list of jackpots, a single day and the betting page, and checks them through their
 * text and buttons. Only the route, the player's currency and the settings are replaced, so the
 * screens run with the real `JackpotService` and the built-in jackpots of `JackpotSource`. The
 * replacements are shared by all tests, and `settle` has to run before the page is read, because
 * data and rendering arrive asynchronously.
 */
import { registerLocaleData } from '@angular/common';
import pl from '@angular/common/locales/pl';
import { LOCALE_ID } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { ActivatedRoute, convertToParamMap, provideRouter } from '@angular/router';
import { BehaviorSubject, Subject } from 'rxjs';
import { SettingsService } from '../../core/sportsbook/settings.service';
import { AuthorizationService } from '../../session/authorization.service';
import { JackpotBetsViewComponent } from './jackpot-bets-view.component';
import { JackpotDayComponent } from './jackpot-day.component';
import { getJackpotDays } from './jackpot-rules';
import { JackpotSource } from './jackpot-source.service';
import { JackpotViewComponent } from './jackpot-view.component';
import { JackpotService } from './jackpot.service';

// Angular needs this data to format dates in Polish, such as "czwartek" in the headings.
registerLocaleData(pl);

/**
 * A `BehaviorSubject` hands its current id to each new page at once. It isn't reset between tests,
 * so the test that changes the id comes last.
 */
const params = new BehaviorSubject(convertToParamMap({ id: '1' }));
/**
 * Undefined stands for a player whose currency isn't known yet. The screens then show the default
 * currency of the settings, PLN.
 */
const currency = new BehaviorSubject<string | undefined>(undefined);
const getSettings = vi.fn(() => Promise.resolve({ betslip: { defaultCurrency: 'PLN' } }));

/** Returns the element's text, with a space between neighbouring elements. */
const textOf = (element: Element) => {
  // `textContent` would join neighbours such as "wygrana" and "200000", because Angular removes
  // the blank text between elements. Adding a space after each text node and then collapsing the
  // spaces avoids that.
  const texts = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
  let text = '';
  while (texts.nextNode()) text += `${texts.currentNode.nodeValue} `;
  return text.replace(/\s+/g, ' ').trim();
};

async function settle(fixture: ComponentFixture<unknown>): Promise<HTMLElement> {
  // The timer fires after the promise callbacks that are already waiting, so the loaded data is in
  // place before `whenStable` waits for the rendering.
  await new Promise((resolve) => setTimeout(resolve));
  await fixture.whenStable();
  return fixture.nativeElement as HTMLElement;
}

describe('jackpot screens', () => {
  beforeEach(() => {
    // The subject and the mock outlive a test. `mockClear` forgets the recorded calls but keeps
    // the function that returns the settings.
    currency.next(undefined);
    getSettings.mockClear();
    TestBed.configureTestingModule({
      providers: [
        provideRouter([]),
        { provide: LOCALE_ID, useValue: 'pl' },
        { provide: ActivatedRoute, useValue: { paramMap: params } },
        { provide: AuthorizationService, useValue: { currency } },
        { provide: SettingsService, useValue: { getSettings } },
      ],
    });
  });

  it('list every jackpot under its day, also those that share an id', async () => {
    const element = await settle(TestBed.createComponent(JackpotViewComponent));
    const days = [...element.querySelectorAll('jackpot-day')];
    expect(days.map((day) => day.querySelectorAll('li').length)).toEqual([2, 2, 1, 2]);
    expect(textOf(days[0]!.querySelector('h2')!)).toBe('czwartek (14.06.2018)');
    expect(textOf(days[0]!.querySelector('li')!)).toBe(
      'Pozostały czas: dni godziny wygrana 200000 PLN Wybierz 4 wyniki',
    );
    // All seven cards call `shownCurrency`, yet the settings are requested only once.
    expect(getSettings).toHaveBeenCalledOnce();
  });

  // In UTC these moments fall on 13 June and 15 June, so a heading that converted the time could
  // show the wrong day.
  it.each(['2018-06-14 00:30:00+14:00', '2018-06-14 23:30:00-11:00'])(
    'show the date of %s as it is written',
    async (dateFrom) => {
      const [jackpot] = await TestBed.inject(JackpotSource).list();
      const fixture = TestBed.createComponent(JackpotDayComponent);
      // The input is required, so it must be set before the first rendering.
      fixture.componentRef.setInput('jackpotDay', getJackpotDays([{ ...jackpot!, dateFrom }])[0]);
      expect(textOf((await settle(fixture)).querySelector('h2')!)).toBe('czwartek (14.06.2018)');
    },
  );

  it("place one bet at a time, and show the player's currency as soon as it is known", async () => {
    // Never answers by itself, so the first bet stays under way until the test makes it fail.
    const answer = new Subject<never>();
    const place = vi.spyOn(TestBed.inject(JackpotSource), 'place').mockReturnValue(answer);
    const fixture = TestBed.createComponent(JackpotBetsViewComponent);
    const element = await settle(fixture);
    const placeButton = element.querySelector<HTMLButtonElement>('li button')!;
    expect(textOf(placeButton)).toBe('2 PLN');
    currency.next('EUR');
    // One pick in each match is the least that allows a bet.
    for (const row of element.querySelectorAll('jackpot-bets-market')) row.querySelector('button')!.click();
    await settle(fixture);
    expect(textOf(placeButton)).toBe('2 EUR');
    placeButton.click();
    // Nothing is rendered between the two clicks, so a button that is merely disabled on screen
    // wouldn't be enough to stop the second bet.
    placeButton.click();
    expect(place).toHaveBeenCalledOnce();
    // A failed bet must not block the next one: the click that follows has to send a second bet.
    answer.error({});
    placeButton.click();
    expect(place).toHaveBeenCalledTimes(2);
  });

  it('place a bet only if every match has a pick, and clear the picks afterwards', async () => {
    currency.next('EUR');
    const place = vi.spyOn(TestBed.inject(JackpotSource), 'place');
    const fixture = TestBed.createComponent(JackpotBetsViewComponent);
    const element = await settle(fixture);
    const rows = [...element.querySelectorAll('jackpot-bets-market')].map((row) => [...row.querySelectorAll('button')]);
    const stake = element.querySelectorAll('li')[1]!;
    const placeButton = stake.querySelector('button')!;
    const picked = () => element.querySelectorAll('.bet-choosen').length;

    // The second round clicks the same buttons again. If a pick had survived the first bet, its
    // click would remove it and the lines would no longer be 6.
    for (const round of [1, 2]) {
      for (const button of [...rows[0]!.slice(0, 3), ...rows[1]!.slice(0, 2), rows[2]![0]!]) button.click();
      await settle(fixture);
      expect(placeButton.disabled).toBe(true);
      // Completes the last match: 3 x 2 x 1 x 1 makes 6 lines, and 6 lines at 5 EUR cost 30 EUR.
      rows[3]![5]!.click();
      await settle(fixture);
      expect(textOf(stake)).toBe('wygrana 50000 EUR Stawka: 5 EUR x 6 Stawka całkowita: 30 EUR 5 EUR');
      placeButton.click();
      await settle(fixture);
      expect(place).toHaveBeenCalledTimes(round);
      expect(picked()).toBe(0);
      // Without picks there is 1 line again, so the total is gone. The last "5 EUR" is the label
      // of the button.
      expect(textOf(stake)).toBe('wygrana 50000 EUR Stawka: 5 EUR x 1 5 EUR');
      expect(placeButton.disabled).toBe(true);
    }
    // The picks are sent match by match. For each match, home wins come first, then draws, then away wins.
    expect(place).toHaveBeenLastCalledWith({
      jackpotId: 1,
      selectionIds: [1001, 1002, 1003, 1011, 1012, 1021, 1036],
      totalStake: 30,
    });
  });

  it('number the picks of a match in the order of picking, and start another jackpot without picks', async () => {
    const fixture = TestBed.createComponent(JackpotBetsViewComponent);
    const element = await settle(fixture);
    const buttons = [...element.querySelector('jackpot-bets-market')!.querySelectorAll('button')];
    // Reads the number from the class of each button, with 0 for a button that isn't picked.
    const marks = () => buttons.map(({ className }) => Number(/bet-line-(\d)/.exec(className)?.[1] ?? 0));
    // The fifth button is picked first and gets 1, the first gets 2 and the third gets 3. Once the
    // fifth is cleared, the other two move down to 1 and 2.
    for (const place of [4, 0, 2]) buttons[place]!.click();
    await settle(fixture);
    expect(marks()).toEqual([2, 0, 3, 0, 1, 0]);
    buttons[4]!.click();
    await settle(fixture);
    expect(marks()).toEqual([1, 0, 2, 0, 0, 0]);

    // The page component stays while the id changes, so both the marked buttons and the picks in
    // the service have to be cleared without a new page.
    params.next(convertToParamMap({ id: '3' }));
    await settle(fixture);
    expect(element.querySelectorAll('.bet-choosen')).toHaveLength(0);
    expect(TestBed.inject(JackpotService).selectedSelections).toEqual([]);
  });
});

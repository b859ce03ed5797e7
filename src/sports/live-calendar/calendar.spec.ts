import { registerLocaleData } from '@angular/common';
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import pl from '@angular/common/locales/pl';
import { LOCALE_ID } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute } from '@angular/router';
import { SelectFilterService } from '../../ui/lists/select-filter.service';
import { match } from '../../offer/store/offer.fixture';
import type { Match } from '../../records/match.model';
import { SingleMatchViewService } from '../../offer/addresses/single-match-view.service';
import { CalendarComponent } from './calendar.component';

registerLocaleData(pl);
const matches = (count: number, name: string) =>
  Array.from({ length: count }, (_, at) => match(at + 1, { participants: { home: `${name}${at + 1}`, away: 'B' } }));

describe('CalendarComponent', () => {
  const openMatch = vi.fn();
  let element: HTMLElement;
  let settle: () => Promise<unknown>;

  beforeEach(async () => {
    vi.useFakeTimers({ now: new Date('2027-03-15T12:00:00'), toFake: ['Date'] });
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideHttpClientTesting(),
        { provide: LOCALE_ID, useValue: 'pl' },
        { provide: ActivatedRoute, useValue: { snapshot: { data: { eventsPerPage: 20 } } } },
        { provide: SingleMatchViewService, useValue: { openMatch, addressOf: () => '' } },
      ],
    });
    const fixture = TestBed.createComponent(CalendarComponent);
    element = fixture.nativeElement as HTMLElement;
    settle = async () => {
      await new Promise((resolve) => setTimeout(resolve));
      await fixture.whenStable();
    };
    await settle();
  });
  afterEach(() => vi.useRealTimers());

  const asked = () => TestBed.inject(HttpTestingController).match(() => true);
  const answer = async (list: Match[], total = list.length, [request] = asked()) => {
    request!.flush(list, { headers: { 'Content-Range': `0-59/${total}` } });
    await settle();
  };
  const press = async (label: string) => {
    [...element.querySelectorAll('button')].find((one) => one.textContent.trim() === label)!.click();
    await settle();
  };
  const shown = () => [...element.querySelectorAll('strong')].map((one) => one.textContent.split(' ')[0]);
  const marked = () => [...element.querySelectorAll('.is-active')].map((one) => one.textContent.trim());

  it('names the days, and turns the pages of a day without asking the server again', async () => {
    expect([...element.querySelectorAll('li')].map((one) => one.textContent.trim())).toEqual([
      '15.03.2027',
      'wtorek',
      'środa',
      'czwartek',
      'piątek',
      'sobota',
      'niedziela',
      'poniedziałek',
    ]);
    await answer(matches(21, 'a'));
    await press('2');
    expect(shown()).toEqual(['a21']);
    expect(asked()).toEqual([]);
    element.querySelector<HTMLElement>('[calendar-item] a')!.click();
    expect(openMatch).toHaveBeenCalledWith(expect.objectContaining({ id: 21 }));
  });

  it('shows only the day that was pressed last, from its first page', async () => {
    await answer(matches(41, 'a'));
    await press('3');
    await press('wtorek');
    await press('środa');
    const [tuesday, wednesday] = asked();
    await answer(matches(41, 'c'), 41, [wednesday!]);
    await press('2');
    await answer(matches(41, 'b'), 41, [tuesday!]);
    expect([shown()[0], ...marked()]).toEqual(['c21', 'środa', '2']);
  });

  it('keeps its matches when another day fails to load, and loads that day when a page button is pressed', async () => {
    await answer(matches(21, 'a'));
    await press('wtorek');
    asked()[0]!.error(new ProgressEvent('error'));
    await settle();
    expect(element.querySelector('[role=alert]')).not.toBeNull();
    expect(shown()).toHaveLength(20);
    await press('2');
    await answer(matches(21, 'b'));
    expect(element.querySelector('[role=alert]')).toBeNull();
    expect([shown()[0], ...marked()]).toEqual(['b1', 'wtorek', '1']);
  });

  it('shows the day that a button names, also after midnight', async () => {
    await answer(matches(1, 'a'));
    vi.setSystemTime(new Date('2027-03-16T08:00:00'));
    await press('środa');
    expect(asked()[0]!.request.params.get('date_from')).toBe(new Date('2027-03-17T08:00:00').toISOString());
    expect([element.querySelector('li')?.textContent.trim(), ...marked()]).toEqual(['16.03.2027', 'środa']);
    vi.setSystemTime(new Date('2027-03-20T08:00:00'));
    vi.spyOn(document, 'hidden', 'get').mockReturnValueOnce(true).mockReturnValue(false);
    document.dispatchEvent(new Event('visibilitychange'));
    document.dispatchEvent(new Event('visibilitychange'));
    await settle();
    expect(marked()).toEqual(['20.03.2027']);
  });

  it('reads again for a filter, and shows records that lack groups or teams', async () => {
    await answer([match(1, { sportsGroups: [], participants: undefined })]);
    expect(element.querySelector('strong')?.textContent.trim()).toBe('-');
    expect(element.querySelector('i')).toBeNull();
    TestBed.inject(SelectFilterService).onChange('poland', 'calendar.filter.region');
    expect(asked()[0]!.request.params.get('region')).toBe('poland');
  });
});

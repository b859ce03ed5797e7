import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { RateButtonService } from '../../../offer/odds/rate-button.service';
import { market, match, selection } from '../../../offer/store/offer.fixture';
import { recordChanged } from '../../../offer/store/record-changes';
import { TvInformationBarItemComponent } from './tv-information-bar-item.component';

it('the ticker shows the odds that moved last for as long as their market is offered', () => {
  const follow = () => signal({ rate: { decimal: 2 }, rateType: 'decimal' });
  TestBed.configureTestingModule({ providers: [{ provide: RateButtonService, useValue: { follow } }] });
  const shown = market(1, [selection(11)]);
  const ofMatch = match(1, { primaryMarkets: [shown] });
  const fixture = TestBed.createComponent(TvInformationBarItemComponent);
  const item = { key: 1, match: ofMatch, market: shown, selection: shown.selections[0] };
  fixture.componentRef.setInput('informationBarItem', item);
  const hasOdds = () => {
    fixture.detectChanges();
    return !!(fixture.nativeElement as HTMLElement).querySelector('rate-button');
  };
  expect(hasOdds()).toBe(true);
  ofMatch.primaryMarkets = [market(2, [selection(21)])];
  recordChanged(ofMatch);
  expect(hasOdds()).toBe(false);
});

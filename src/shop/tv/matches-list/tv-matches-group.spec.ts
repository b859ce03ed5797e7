import { TestBed } from '@angular/core/testing';
import { PrimaryMarketTypesService } from '../../../offer/store/primary-market-types.service';
import { market, match } from '../../../offer/store/offer.fixture';
import { TvMatchesGroupComponent } from './tv-matches-group.component';

it('a group updates its market columns only before it comes into sight again', () => {
  const types = { types: () => new Map() };
  TestBed.configureTestingModule({ providers: [{ provide: PrimaryMarketTypesService, useValue: types }] });
  TestBed.overrideComponent(TvMatchesGroupComponent, { set: { template: '', imports: [] } });
  const withColumns = (...columns: number[]) =>
    columns.map((primaryColumn) => market(primaryColumn, [], { primaryColumn }));
  const tennis = match(1, { primaryMarkets: withColumns(1, 2, 3) });
  const fixture = TestBed.createComponent(TvMatchesGroupComponent);
  fixture.componentRef.setInput('matches', [tennis]);
  const columns = () => {
    fixture.detectChanges();
    return fixture.componentInstance['marketsIds']();
  };
  expect(columns()).toEqual([1, 2, 3]);
  tennis.primaryMarkets = withColumns(1, 3);
  expect(columns()).toEqual([1, 2, 3]);
  fixture.componentInstance.refreshColumns();
  expect(columns()).toEqual([1, 3]);
});

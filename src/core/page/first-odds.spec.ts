import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { FirstOdds } from './first-odds.service';

@Component({ template: '' })
class Page {}

it('the parts of the page wait for the start page’s odds, but only until another page opens', async () => {
  TestBed.configureTestingModule({ providers: [provideRouter([{ path: '**', component: Page }])] });
  const order = TestBed.inject(FirstOdds);
  const goTo = (address: string) => TestBed.inject(Router).navigateByUrl(address);
  await goTo('/pl');
  expect(order.isOver).toBe(false);
  await goTo('/pl?url=link');
  expect(order.isOver).toBe(false);
  await goTo('/pl/wyniki');
  expect(order.isOver).toBe(true);
  await order.turnOf('live');
});

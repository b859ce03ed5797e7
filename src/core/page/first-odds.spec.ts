import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { FirstOdds } from './first-odds.service';

@Component({ template: '' })
class Page {}

it('the start page’s parts wait for its odds, but on no other page, and not once a link has led on', async () => {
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

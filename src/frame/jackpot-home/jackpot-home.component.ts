import { NgComponentOutlet } from '@angular/common';
import { Component } from '@angular/core';
import { CarouselComponent } from '../../sports/carousel/carousel.component';
import { TopFiveLiveComponent } from '../../sports/top-five/top-five-live.component';
import { HomeComponent } from '../home/home.component';

/** The jackpot edition's start page. It has no strip of live matches. */
@Component({
  selector: 'home',
  imports: [CarouselComponent, NgComponentOutlet, TopFiveLiveComponent],
  template: `
    @if (isMerchant()) {
      <ng-container [ngComponentOutlet]="merchantHome.loaded()" />
    } @else {
      <h1 class="qv-unseen">Start</h1>
      <carousel />
      <top-five-live />
      <ng-container [ngComponentOutlet]="topFive.loaded()" />
    }
  `,
})
export class JackpotHomeComponent extends HomeComponent {
  constructor() {
    super();
    // The rest of the app normally waits for the odds in the start page's strip of live matches. This page has no such
    // strip, so the rest starts now.
    this.firstOdds.startOtherParts();
  }
}

/*
 * Wraps the promotion pages in one outlet, so the bottom bar stays held while the player moves
 * between them.
 */
import { Component } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { keepBottomMenu } from '../page/page-holds';

@Component({
  selector: 'main-promotions',
  imports: [RouterOutlet],
  template: '<router-outlet />',
  styleUrl: '../page/full-page.css',
})
export class MainPromotionsComponent {
  constructor() {
    keepBottomMenu();
  }
}

/*
 * Wraps whichever payment page is open in a common `section`.
 */
import { Component } from '@angular/core';
import { RouterOutlet } from '@angular/router';

@Component({ selector: 'payments', imports: [RouterOutlet], template: '<section><router-outlet /></section>' })
export class PaymentsComponent {}

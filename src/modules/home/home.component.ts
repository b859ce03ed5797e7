/*
 * Shows a fixed heading and takes no input.
 */
import { Component } from '@angular/core';

@Component({ selector: 'page-home', template: `<section class="qv-state"><h1>Start</h1></section>` })
export class HomeComponent {}

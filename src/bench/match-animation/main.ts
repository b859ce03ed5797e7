import { registerLocaleData } from '@angular/common';
import { provideHttpClient } from '@angular/common/http';
import pl from '@angular/common/locales/pl';
import { LOCALE_ID } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { provideRouter } from '@angular/router';
import { MatchAnimationPage } from './match-animation-page.component';

registerLocaleData(pl);
void bootstrapApplication(MatchAnimationPage, {
  providers: [provideRouter([]), provideHttpClient(), { provide: LOCALE_ID, useValue: 'pl' }],
});

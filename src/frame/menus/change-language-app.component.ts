import { LocationStrategy } from '@angular/common';
import { Component, inject } from '@angular/core';
import { config } from '../../environments/config';
import { installation } from '../../environments/installation';
import { MobileGuardService } from '../../core/device/mobile-guard.service';

/** Countries whose flags represent a language. A language that isn't listed here has the same code as its country. */
const COUNTRIES: Partial<Record<string, string>> = { en: 'gb', sr: 'me', uk: 'ua' };

export interface Language {
  code: string;
  flag: string;
}

/** Returns the site's languages with their flags, the current language first. */
export function languagesWithFlags(codes: readonly string[], current: string): Language[] {
  const countries = new Intl.DisplayNames('en', { type: 'region' });
  return [...codes]
    .sort((a, b) => Number(b === current) - Number(a === current))
    .map((code) => ({
      code: code === 'sr' ? 'me' : code,
      flag: (countries.of((COUNTRIES[code] ?? code).toUpperCase()) ?? '').toLowerCase().replace(' ', '-'),
    }));
}

const exists = (code: string): boolean => code === config.locale || !!installation.languages?.includes(code);

/** Links to the same site in other languages. The phone app doesn't show these links. */
@Component({
  selector: 'change-language-app',
  template: `
    @if (languages.length > 1) {
      <p>Języki:</p>
      <ul>
        @for (language of languages; track language.code) {
          <li [class.is-active]="language.code === currentLanguage">
            <a [href]="addressOf(language)">
              <img class="qv-flag" src="img/icons/sports/{{ language.flag }}.svg" [alt]="language.flag" />
            </a>
          </li>
        }
      </ul>
    }
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: var(--qv-3);
      padding: 0 var(--qv-4);
    }
    ul {
      display: flex;
    }
    a {
      display: grid;
      place-items: center;
      width: var(--qv-tap);
      height: var(--qv-tap);
    }
    .is-active {
      border-radius: var(--qv-r);
      background: var(--qv-accent-tint);
    }
  `,
})
export class ChangeLanguageAppComponent {
  private readonly locationStrategy = inject(LocationStrategy);
  protected readonly currentLanguage = config.locale;
  protected readonly languages = inject(MobileGuardService).isMobileApp
    ? []
    : languagesWithFlags(config.langs.filter(exists), config.locale);

  protected addressOf({ code }: Language): string {
    return this.locationStrategy.prepareExternalUrl(`/${code}`);
  }
}

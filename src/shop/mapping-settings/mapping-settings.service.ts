import { Service, signal } from '@angular/core';

@Service()
export class MappingSettingsService {
  /** A real terminal takes its name from its host; only an imitated host lets it be typed. */
  readonly disableInputs = signal(true);
}

import { Service, signal } from '@angular/core';

@Service()
export class MappingSettingsService {
  /** Whether the device's name is read-only. Nothing reads this so far. */
  readonly disableInputs = signal(true);
}

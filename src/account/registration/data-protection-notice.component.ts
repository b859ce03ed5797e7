/*
 * Shows the data controller's message with a button that unfolds the declaration below it. One
 * signal drives the declaration, the button's text and its aria-expanded state, so they can't
 * disagree.
 */
import { Component, input, signal } from '@angular/core';
import { PersonalDataControllerMessageComponent } from '../general-data-protection-regulation/personal-data-controller-message.component';
import { DataProtectionDeclarationComponent } from './data-protection-declaration.component';

/** Who keeps the player's data; what the player declares about them unfolds below. */
@Component({
  selector: 'data-protection-notice',
  imports: [DataProtectionDeclarationComponent, PersonalDataControllerMessageComponent],
  template: `
    <personal-data-controller-message />
    @if (isExpanded()) {
      <data-protection-declaration />
    }
    @if (!isExpanded() || canFold()) {
      <button type="button" class="qv-link" [attr.aria-expanded]="isExpanded()" (click)="isExpanded.set(!isExpanded())">
        {{ isExpanded() ? 'Pokaż mniej' : 'Pokaż więcej' }}
      </button>
    }
  `,
  styles: `
    :host {
      display: grid;
      justify-items: start;
      gap: var(--qv-4);
    }
  `,
})
export class DataProtectionNoticeComponent {
  /**
   * When false, unfolding is final: the button disappears with the first press and the declaration
   * stays. When true, the button remains and folds it again.
   */
  readonly canFold = input(false);
  protected readonly isExpanded = signal(false);
}

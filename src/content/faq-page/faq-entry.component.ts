import { Component, input, signal } from '@angular/core';
import type { CmsFaqEntry } from '../../core/content/documents';
import { TapOnceDirective } from '../../ui/views/tap-once.directive';
import { ContentTextComponent } from '../page/content-text.component';

/**
 * A question that expands its answer. Only paragraphs and lists are collapsed. Anything else in the answer, such as a
 * heading, stays visible.
 */
@Component({
  selector: 'faq-entry',
  imports: [ContentTextComponent, TapOnceDirective],
  template: `
    <button type="button" appTapOnce [attr.aria-expanded]="isShown()" (click)="tabIsActive()">
      <img class="qv-ico" src="img/icons/question.svg" alt="question" />
      <span>{{ entry().question }}</span>
      <img class="qv-ico qv-ico-sm arrow" src="img/icons/arrow-down-grey.png" alt="" />
    </button>
    <content-text [text]="entry().answer" (click)="foldsByAnswer() && tabIsActive()" />
  `,
  styles: `
    :host {
      display: block;
      border-bottom: 1px solid var(--qv-line);
    }
    button {
      display: flex;
      align-items: center;
      gap: var(--qv-3);
      width: 100%;
      min-height: var(--qv-button);
      padding: var(--qv-2) 0;
      text-align: left;
      font-weight: var(--qv-medium);
      line-height: 1.3;
    }
    span {
      flex: 1;
    }
    .arrow {
      transition: rotate var(--qv-fast) var(--qv-ease);
    }
    :host(.is-show) button {
      color: var(--qv-accent);
      font-weight: var(--qv-bold);
      --qv-icon: var(--qv-icon-accent);
    }
    :host(.is-show) .arrow {
      rotate: 180deg;
    }
    content-text {
      padding-left: 2rem;
      color: var(--qv-ink-2);
    }
    :host(.is-show) content-text {
      padding-bottom: var(--qv-4);
    }
    :host(:not(.is-show)) ::ng-deep :is(p, ul) {
      display: none;
    }
  `,
  host: { class: 'entry', '[class.is-show]': 'isShown()' },
})
export class FaqEntryComponent {
  readonly entry = input.required<CmsFaqEntry>();
  /** Whether a tap on the answer collapses it, just like a tap on the question. */
  readonly foldsByAnswer = input(false);
  protected readonly isShown = signal(false);

  tabIsActive(): void {
    this.isShown.update((isShown) => !isShown);
  }
}

/*
 * Lays out the chapters of the terms as numbered sections, with anchors from "reg-0" on. With no
 * chapters, the host contains just comment nodes, which `:empty` ignores, so it is hidden together
 * with its padding.
 */
import { Component, input } from '@angular/core';
import type { CmsPageItem } from '../../core/content/documents';
import { ContentSectionComponent } from '../page/content-section.component';
import { ContentTextComponent } from '../page/content-text.component';

@Component({
  selector: 'regulations-list',
  imports: [ContentSectionComponent, ContentTextComponent],
  template: `
    @for (regulation of regulations(); track $index) {
      <content-section [heading]="regulation.title" [number]="$index">
        <content-text [text]="regulation.content" [hasOwnLook]="true" />
      </content-section>
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--qv-6);
      padding: var(--qv-4);
    }
    :host(:empty) {
      display: none;
    }
  `,
})
export class RegulationsListComponent {
  /**
   * The position in this list becomes the anchor number, so links to chapters depend on its order.
   */
  readonly regulations = input.required<readonly CmsPageItem[]>();
}

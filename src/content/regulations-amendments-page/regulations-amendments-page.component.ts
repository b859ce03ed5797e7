/*
 * Pairs the old and the new wording of each amendment in a section of its own. The sections are
 * numbered from 0, so the link "#reg-0" leads to the first amendment and "#reg-2" to the third.
 * `content-section` compares the number with undefined, which is why 0 gets an anchor too. Both
 * texts set `hasOwnLook`, so they keep their inline styles.
 */
import { Component } from '@angular/core';
import { ContentPageComponent } from '../page/content-page.component';
import { ContentSectionComponent } from '../page/content-section.component';
import { ContentTextComponent } from '../page/content-text.component';
import { readingTexts } from '../page/reading-texts';

/** Shows the latest changes to the terms, with the old and the new text of each. */
@Component({
  selector: 'regulations-amendments-page',
  imports: [ContentPageComponent, ContentSectionComponent, ContentTextComponent],
  template: `
    <content-page heading="Ostatnie zmiany w Regulaminie" [document]="amendments">
      @for (amendment of amendments.value(); track $index) {
        <content-section [heading]="amendment.title" [number]="$index">
          <h3>było</h3>
          <content-text class="old" [text]="amendment.oldContent" [hasOwnLook]="true" />
          <h3>jest</h3>
          <content-text class="new" [text]="amendment.newContent" [hasOwnLook]="true" />
        </content-section>
      }
    </content-page>
  `,
  styles: `
    h3 {
      font-size: var(--qv-text-sm);
      font-weight: var(--qv-bold);
    }
    .old,
    .new {
      padding: var(--qv-3);
      border-radius: var(--qv-r);
    }
    .old {
      background: var(--qv-fill);
      color: var(--qv-ink-2);
    }
    .new {
      background: var(--qv-up-tint);
    }
  `,
})
export class RegulationsAmendmentsPageComponent {
  /**
   * The anchors follow the order of this list, so a new amendment at the start shifts the numbers
   * of the others by one.
   */
  protected readonly amendments = readingTexts((cmsService) => cmsService.getRegulationsAmendments());
}

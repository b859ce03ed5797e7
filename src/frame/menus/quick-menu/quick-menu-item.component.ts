import { NgTemplateOutlet } from '@angular/common';
import { Component, input, output } from '@angular/core';
import { type Params, RouterLink } from '@angular/router';
import { TapOnceDirective } from '../../../ui/views/tap-once.directive';

/** One pill of the quick menu: a link, or a button if it has no address. */
@Component({
  selector: 'li[quick-menu-item]',
  imports: [NgTemplateOutlet, RouterLink, TapOnceDirective],
  host: { '[class.is-active]': 'active()' },
  template: `
    @if (link(); as link) {
      <a
        appTapOnce
        [routerLink]="link"
        [queryParams]="queryParams()"
        [replaceUrl]="isSwitch()"
        [attr.aria-current]="active() || null"
        (click)="chosen.emit()"
      >
        <ng-container *ngTemplateOutlet="content" />
      </a>
    } @else {
      <button type="button" appTapOnce [attr.aria-pressed]="active()" (click)="chosen.emit()">
        <ng-container *ngTemplateOutlet="content" />
      </button>
    }
    <ng-template #content>
      @if (icon(); as icon) {
        <img [class]="flag() ? 'qv-flag' : 'qv-ico qv-ico-sm'" src="img/icons/{{ icon }}.svg" alt="" />
      }
      <span class="qv-cap">{{ text() }}</span>
      <ng-content />
    </ng-template>
  `,
  styles: `
    a,
    button {
      display: flex;
      align-items: center;
      gap: 0.375rem;
    }
    /* Makes the whole pill react to taps. */
    a::after,
    button::after {
      content: '';
      position: absolute;
      inset: 0;
    }
  `,
})
export class QuickMenuItemComponent {
  readonly text = input.required<string>();
  /** Name of the icon. For example, "virtual" stands for the file `img/icons/virtual.svg`. */
  readonly icon = input.required<string>();
  /** Whether the icon is a flag. Flags aren't recoloured. */
  readonly flag = input(false);
  readonly link = input<string | readonly (string | number)[]>();
  readonly queryParams = input<Params>();
  /** Whether the linked page replaces the current page in the history. */
  readonly isSwitch = input(false);
  readonly active = input(false);
  readonly chosen = output();
}

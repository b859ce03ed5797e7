import { Component, computed, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import type { Paged } from '../../../records/paged.model';
import { TapOnceDirective } from '../../../ui/views/tap-once.directive';
import type { BonusPaginateQueryParams } from './address-pages';

/** Shows the number of results and the current page of a bonus list, with links to the previous and the next page. */
@Component({
  selector: 'bonuses-list-footer',
  imports: [RouterLink, TapOnceDirective],
  template: `
    <p>
      Wszystkie wyniki :&nbsp;<b>{{ list().count }}</b
      >,&nbsp; {{ currentPage() }}&nbsp;z&nbsp;{{ maxPage() }}
    </p>
    <nav>
      @if (list().previous; as url) {
        <a class="qv-btn qv-btn-sm" appTapOnce routerLink="./" queryParamsHandling="merge" [queryParams]="pageOf(url)">
          <img class="qv-ico qv-ico-sm" src="img/icons/arrow-left-black.png" alt="" /> Poprzedni
        </a>
      }
      @if (list().next; as url) {
        <a class="qv-btn qv-btn-sm" appTapOnce routerLink="./" queryParamsHandling="merge" [queryParams]="pageOf(url)">
          Następny <img class="qv-ico qv-ico-sm" src="img/icons/arrow-right-black.png" alt="" />
        </a>
      }
    </nav>
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--qv-2);
      font-size: var(--qv-text-sm);
    }
    nav {
      display: flex;
      gap: var(--qv-2);
    }
  `,
})
export class BonusesListFooterComponent {
  readonly queryParamName = input.required<BonusPaginateQueryParams>();
  readonly list = input.required<Paged<unknown>>();
  readonly currentPage = input(1);
  protected readonly maxPage = computed(() => Math.ceil(this.list().count / this.list().paginate_by));

  /** Takes the page number from the end of the wallet service's link to the previous or next page. */
  protected pageOf(url: string): Record<string, string> {
    return { [this.queryParamName()]: url.slice(url.lastIndexOf('=') + 1) };
  }
}

import { DOCUMENT, Service, computed, effect, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { config } from '../../environments/config';
import { MainSiteContainerService } from '../../core/page/main-site-container.service';
import { AppType } from '../../records/app.enums';

/**
 * Decides which columns are shown beside the page: the betslip, and the sports if there is room. The layout is in
 * `styles/pieces/wide-frame.css`.
 */
@Service()
export class WideFrameService {
  private readonly root = inject(DOCUMENT).documentElement;
  private readonly hideColumns = toSignal(inject(MainSiteContainerService).hideColumns, { requireSync: true });

  readonly isWide = this.follow({ [AppType.terminal]: 'all', [AppType.web]: '(min-width: 64rem)' });
  readonly hasSports = this.follow({
    [AppType.terminal]: '(orientation: landscape)',
    // In narrower windows, the page between the two columns would be narrower than on a phone.
    [AppType.web]: '(orientation: landscape) and (min-width: 70rem)',
  });
  readonly hasColumns = computed(() => this.isWide() && !this.hideColumns());

  constructor() {
    effect(() => {
      this.root.toggleAttribute('data-wide', this.isWide());
      this.root.toggleAttribute('data-columns', this.hasColumns());
      this.root.toggleAttribute('data-sports', this.hasColumns() && this.hasSports());
    });
  }

  private follow(queries: Partial<Record<AppType, string>>) {
    const query = queries[config.app];
    const matches = signal(false);
    if (query) {
      const list = matchMedia(query);
      matches.set(list.matches);
      list.addEventListener('change', () => matches.set(list.matches));
    }
    return matches.asReadonly();
  }
}

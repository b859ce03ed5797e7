import { Service } from '@angular/core';
import { MessageBaseService } from '../../core/messages/message-base.service';

export interface MyBetsFilterMessage {
  /** True in messages for the lists of coupons, which then read anew. Messages without it are for the filter panel. */
  isApiFilter?: true;
  filteredObject?: { statusValue?: string; dateFromValue?: string; dateToValue?: string };
  additionalFilters?: true;
  clear?: true;
  hide?: true;
}

/** Carries the chosen filters of the placed coupons to the lists that read by them. */
@Service()
export class MyBetsFiltersService extends MessageBaseService<MyBetsFilterMessage> {
  statusFilter(filteredObject: MyBetsFilterMessage['filteredObject']): void {
    this.sendMessage({ isApiFilter: true, filteredObject });
  }
  apiAdditionalFilter(filteredObject: MyBetsFilterMessage['filteredObject']): void {
    this.sendMessage({ isApiFilter: true, filteredObject, additionalFilters: true });
  }
  clearApiAdditionalFilter(): void {
    this.sendMessage({ isApiFilter: true, filteredObject: {}, additionalFilters: true, clear: true });
  }
  /** Hides the filter panel on pages that have no use for it. */
  hide(): void {
    this.sendMessage({ hide: true });
  }
}

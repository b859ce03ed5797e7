import { Service } from '@angular/core';
import { MessageBaseService } from '../../core/messages/message-base.service';

export interface MyBetsFilterMessage {
  /**
   * Whether the message brings filters for the lists, which then reload. All other messages are for the filter panel.
   */
  isApiFilter?: true;
  filteredObject?: { statusValue?: string; dateFromValue?: string; dateToValue?: string };
  additionalFilters?: true;
  clear?: true;
  hide?: true;
}

/** Sends the chosen filters to the lists of placed coupons, and tells the filter panel when to hide. */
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

import { Service } from '@angular/core';
import { MessageBaseService } from '../../core/messages/message-base.service';

export interface MyBetsFilterMessage {
  /** True if the message contains new filters for the coupon lists. Other messages are for the filter panel. */
  isApiFilter?: true;
  filteredObject?: { statusValue?: string; dateFromValue?: string; dateToValue?: string };
  additionalFilters?: true;
  clear?: true;
  hide?: true;
}

/** Sends the chosen filters to the coupon lists, and tells the filter panel when to hide. */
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
  hide(): void {
    this.sendMessage({ hide: true });
  }
}

import { Service } from '@angular/core';
import { MessageBaseService } from '../../core/messages/message-base.service';

interface SelectFilterMessage {
  data: unknown;
  /** Name of the filter, such as "calendar.filter.region". */
  name: string;
}

/** Tells a page which options the user has chosen in its filters. */
@Service()
export class SelectFilterService extends MessageBaseService<SelectFilterMessage> {
  onChange(data: unknown, name: string): void {
    this.sendMessage({ data, name });
  }
}

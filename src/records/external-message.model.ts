/** A window message between pages of the same origin. */
export interface ExternalMessage<Data = unknown> {
  action: string;
  data: Data;
}

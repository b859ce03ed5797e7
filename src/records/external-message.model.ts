/** A message from one window to another window of the same origin. */
export interface ExternalMessage<Data = unknown> {
  action: string;
  data: Data;
}

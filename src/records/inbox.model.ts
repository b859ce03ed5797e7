export interface InboxMessage {
  id: number;
  is_unread: boolean;
  created_date: string;
  title: string;
  /** The text of the operator's message, as HTML. */
  text: string;
  url?: string;
}

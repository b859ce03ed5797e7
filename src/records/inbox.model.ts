export interface InboxMessage {
  id: number;
  is_unread: boolean;
  created_date: string;
  title: string;
  /** Markup. */
  text: string;
  url?: string;
}

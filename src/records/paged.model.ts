/** One page of a list from the user, wallet or payment service. */
export interface Paged<T> {
  /** Number of entries in the whole list. */
  count: number;
  paginate_by: number;
  /** Address of the next page. It ends with the page's number. */
  next: string | null;
  previous: string | null;
  results: T[];
}

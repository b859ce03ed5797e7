/** One page of a list of the user, wallet and payment services. */
export interface Paged<T> {
  /** The number of entries on all pages together. */
  count: number;
  paginate_by: number;
  /** Address of the next page, as `previous` is of the one before. Each ends in its page's number. */
  next: string | null;
  previous: string | null;
  results: T[];
}

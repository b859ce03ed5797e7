/** One page of a list of the user, wallet and payment services. */
export interface Paged<T> {
  /** Entries on all pages. */
  count: number;
  paginate_by: number;
  /** Addresses that end in the page number. */
  next: string | null;
  previous: string | null;
  results: T[];
}

export const DocumentsType = { identity: 'i', address: 'p', payment: 'm' } as const;
export type DocumentsType = (typeof DocumentsType)[keyof typeof DocumentsType];

/** One document that the player has sent. */
export interface DocumentDetail {
  status: 'approved' | 'pending' | 'rejected' | 'required' | 'not_required';
  /** The document's state in words, shown as it stands. */
  status_display: string;
  name: string;
  created: string;
}

/** "verify": the operator waits for a document. */
export type DocumentsStatus = 'approved' | 'pending' | 'rejected' | 'verify' | 'not_required';

export interface UserDocuments {
  /** The player's documents by type, the latest first. */
  documents: Partial<Record<DocumentsType, DocumentDetail[]>>;
  status: Record<DocumentsType, DocumentsStatus>;
}

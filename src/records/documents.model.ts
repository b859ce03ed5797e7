export const DocumentsType = { identity: 'i', address: 'p', payment: 'm' } as const;
export type DocumentsType = (typeof DocumentsType)[keyof typeof DocumentsType];

/** One document that the player has sent to prove who he is, where he lives or how he pays. */
export interface DocumentDetail {
  status: 'approved' | 'pending' | 'rejected' | 'required' | 'not_required';
  /** State of the document as Polish text, which the app shows unchanged. */
  status_display: string;
  name: string;
  created: string;
}

/** "verify" means that the player must still send a document. */
export type DocumentsStatus = 'approved' | 'pending' | 'rejected' | 'verify' | 'not_required';

export interface UserDocuments {
  /** The documents that the player has sent. For each type, the latest one comes first. */
  documents: Partial<Record<DocumentsType, DocumentDetail[]>>;
  status: Record<DocumentsType, DocumentsStatus>;
}

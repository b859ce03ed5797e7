import type { FastifyInstance } from 'fastify';
import {
  type DocumentDetail,
  type DocumentsStatus,
  DocumentsType,
  type UserDocuments,
} from '../../src/records/documents.model.ts';
import { readMultipart, type SentFile } from '../multipart.ts';
import { lazyState, type ServerContext, type Service } from '../server-context.ts';
import type { Account } from './account.ts';
import { deliver } from './inbox-routes.ts';
import { refuse } from './requests.ts';
import { ofPerson } from './sessions.ts';

export const documents: Service = { base: '/user-api', register: registerDocuments };

const CHECK_TAKES = 60_000;
const LARGEST = 5 * 1024 * 1024;
const KINDS = ['image/jpeg', 'image/png', 'image/gif', 'application/pdf'];
const kinds = Object.values(DocumentsType);

const statusTexts = { approved: 'Zaakceptowany', pending: 'Oczekuje', rejected: 'Odrzucony' };

/** Documents that a player has uploaded, newest first. `i` = identity, `p` = address, `m` = payment. */
const documentsOf = lazyState((_account: Account): Record<DocumentsType, DocumentDetail[]> => ({
  i: [],
  p: [],
  m: [],
}));

/** Status of the player's identity, address or payment check. His latest document of that kind decides. */
export function documentStatus(account: Account, kind: DocumentsType): DocumentsStatus {
  const last = documentsOf(account)[kind][0]?.status;
  if (last) return last as DocumentsStatus;
  return kind === DocumentsType.payment ? 'not_required' : 'verify';
}

/** Stores an uploaded document, and approves or rejects it a minute later. */
export function takeDocument(account: Account, kind: DocumentsType, name: string, clock: ServerContext['clock']): void {
  const document = documentOf(name, clock.now(), 'pending');
  documentsOf(account)[kind].unshift(document);
  const stop = clock.every(CHECK_TAKES, () => {
    stop();
    const isReadable = !name.includes('zle');
    setStatus(document, isReadable ? 'approved' : 'rejected');
    deliver(account, clock.now(), {
      title: isReadable ? 'Twój dokument został zaakceptowany' : 'Nie możemy przyjąć Twojego dokumentu',
      text: isReadable
        ? '<p>Dziękujemy. Nie musisz robić nic więcej.</p>'
        : '<p>Zdjęcie jest <b>nieczytelne</b>. Zrób je jeszcze raz przy dobrym świetle i wyślij w ustawieniach konta.</p>',
    });
  });
}

function registerDocuments(app: FastifyInstance, { accounts, clock, sessions }: ServerContext): void {
  for (const [login, name] of [
    ['gracz', 'dowod-osobisty.jpg'],
    ['premia', 'paszport.pdf'],
  ] as const)
    documentsOf(accounts.get(login)!).i.push(documentOf(name, clock.now() - 30 * 24 * CHECK_TAKES * 60, 'approved'));

  app.get('/user/get_user_documents/', (request) => {
    const { account } = sessions.loggedIn(request);
    return {
      documents: documentsOf(account),
      status: {
        i: documentStatus(account, DocumentsType.identity),
        p: documentStatus(account, DocumentsType.address),
        m: documentStatus(account, DocumentsType.payment),
      },
    } satisfies UserDocuments;
  });

  app.post('/user/upload_document/', async (request) => {
    const { account } = ofPerson(sessions.loggedIn(request));
    const { texts, files } = await readMultipart(request);
    const kind = kinds.find((one) => one === texts['document_type']);
    const file = files['file-1'];
    if (!kind || !file) throw refuse.action('Wybierz plik i rodzaj dokumentu.');
    const problem = problemOf(file);
    if (problem) throw refuse.action(problem);

    takeDocument(account, kind, file.name, clock);
    return {};
  });
}

function problemOf({ type, bytes }: SentFile): string | undefined {
  if (bytes > LARGEST) return 'Plik jest za duży: może mieć najwyżej 5 MB.';
  return KINDS.includes(type) ? undefined : 'Wyślij plik JPG, PDF, GIF lub PNG.';
}

const documentOf = (name: string, at: number, status: keyof typeof statusTexts): DocumentDetail => ({
  status,
  status_display: statusTexts[status],
  name,
  created: new Date(at).toISOString(),
});

function setStatus(document: DocumentDetail, status: keyof typeof statusTexts): void {
  document.status = status;
  document.status_display = statusTexts[status];
}

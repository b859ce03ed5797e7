import { Component, inject, viewChild, viewChildren } from '@angular/core';
import { requireFields } from '../../../core/requests/require-fields';
import { reading } from '../../../core/requests/loaded';
import { DocumentsType } from '../../../records/documents.model';
import { AuthorizationService } from '../../../session/authorization.service';
import { refreshOnReturn } from '../../../session/refresh-on-return';
import { LoadingStateComponent } from '../../../ui/views/loading-state.component';
import { FeedbackModalComponent } from '../../dialogs/feedback-modal.component';
import { DocumentUploadComponent } from './document-upload.component';
import { MyDocumentsHistoryMobileComponent } from './my-documents-history-mobile.component';

/** Shows whether the player's documents have been verified, and lets him send new ones. */
@Component({
  selector: 'my-documents',
  imports: [DocumentUploadComponent, FeedbackModalComponent, LoadingStateComponent, MyDocumentsHistoryMobileComponent],
  templateUrl: './my-documents-mobile.component.html',
  styleUrl: '../../pages/page.css',
})
export class MyDocumentsMobileComponent {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly feedback = viewChild.required(FeedbackModalComponent);
  private readonly uploads = viewChildren(DocumentUploadComponent);

  protected readonly documents = reading({
    read: () => this.authorizationService.getDocuments().pipe(requireFields('documents', 'status')),
  });

  protected readonly sections = [
    {
      kind: DocumentsType.identity,
      heading: 'Dowód Osobisty',
      types: 'PASZPORT, DOWÓD OSOBISTY',
      boxHeading: 'przednia i tylna strona oryginalnego dokumentu',
    },
    {
      kind: DocumentsType.address,
      heading: 'WAŻNE POTWIERDZENIE ADRESU',
      types: 'RACHUNEK ZA GAZ LUB ELEKTRYCZNOŚĆ, WYCIĄG BANKOWY',
      boxHeading: 'dokument',
    },
    {
      kind: DocumentsType.payment,
      heading: 'METODY PŁATNOŚCI',
      types: 'KARTA DEBETOWA/KREDYTOWA, WYCIĄG BANKOWY, INNE METODY PŁATNOŚCI (SKRILL, NETELLER, ECT.)',
      boxHeading: 'dokument',
    },
  ];
  protected readonly statuses: Partial<Record<string, { text: string; color: string }>> = {
    approved: { text: 'Dokument został zaakceptowany', color: 'green' },
    pending: { text: 'Dokument oczekuje na weryfikację', color: 'orange' },
    rejected: { text: 'Dokument został odrzucony', color: 'red' },
    verify: { text: 'Dokument wymagany', color: 'red' },
    required: { text: 'Dokument wymagany', color: 'red' },
    not_required: { text: 'Dokument nie jest wymagany', color: 'white' },
  };

  constructor() {
    refreshOnReturn(() => this.documents.reload());
  }

  protected clearErrors(): void {
    for (const upload of this.uploads()) upload.error.set('');
  }

  protected onSent(): void {
    this.documents.reload();
    this.feedback().show({ title: 'dokument', lines: ['Dokument został poprawnie wysłany.'] });
  }
}

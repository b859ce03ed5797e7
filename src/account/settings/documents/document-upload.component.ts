import { Component, DestroyRef, computed, inject, input, output, signal } from '@angular/core';
import { map } from 'rxjs';
import { SettingsService } from '../../../core/sportsbook/settings.service';
import type { DocumentDetail, DocumentsType } from '../../../records/documents.model';
import { AuthorizationService } from '../../../session/authorization.service';
import { isSelfService } from '../../../session/cashier-station';
import { TapOnceDirective } from '../../../ui/views/tap-once.directive';
import { DocumentUploads } from './document-uploads.service';

/**
 * Maximum file size in bytes, as set by the service. It is checked here, because a gateway may refuse a larger file
 * with an unreadable error page.
 */
const LARGEST = 5 * 1024 * 1024;
const TOO_LARGE = 'Plik jest za duży: może mieć najwyżej 5 MB.';

/** Lets the player choose a document and send it. The server checks the file type. */
@Component({
  selector: 'document-upload',
  imports: [TapOnceDirective],
  templateUrl: './document-upload.component.html',
  styleUrl: './document-upload.component.css',
})
export class DocumentUploadComponent {
  private readonly authorizationService = inject(AuthorizationService);
  readonly kind = input.required<DocumentsType>();
  readonly heading = input('');
  /** Documents of this kind that the player has already sent, newest first. */
  readonly documents = input<readonly DocumentDetail[]>();
  readonly started = output<void>();
  readonly sent = output<void>();
  readonly seeMore = output<void>();

  /** Whether the player can choose a file. At a terminal, the file picker would show the terminal's own disk. */
  protected readonly canChoose = !isSelfService(inject(SettingsService));
  readonly error = signal('');
  protected readonly file = signal<File | undefined>(undefined);
  private readonly uploads = inject(DocumentUploads);
  private readonly page = inject(DestroyRef);
  protected readonly upload = computed(() => this.uploads.of[this.kind()]);

  protected onFileChange(picker: HTMLInputElement): void {
    this.file.set(picker.files?.[0]);
    // Without this reset, choosing the same file again would trigger no change event.
    picker.value = '';
  }

  protected async onSubmit(): Promise<void> {
    const file = this.file();
    if (!file || this.upload().isSending()) return;
    this.started.emit();
    if (file.size > LARGEST) return this.error.set(TOO_LARGE);
    const body = new FormData();
    body.append('document_type', this.kind());
    body.append('file-1', file, file.name);
    const sentBefore = this.documents()?.length ?? 0;
    const result = await this.upload().send(this.page, this.authorizationService.uploadDocument(body), {
      checkOutcome: () =>
        this.authorizationService
          .getDocuments()
          .pipe(map(({ documents }) => (documents[this.kind()]?.length ?? 0) > sentBefore)),
    });
    if (!result) return;
    if (result.state !== 'done') return this.error.set(result.message);
    // The player may have chosen another file during the upload.
    if (this.file() === file) this.file.set(undefined);
    this.sent.emit();
  }
}

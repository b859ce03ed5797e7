import { Component, input, signal } from '@angular/core';
import { DocumentsType, type UserDocuments } from '../../../records/documents.model';
import { DateTextPipe } from '../../../ui/pipes/date-text.pipe';

/** Lists all documents that the player has sent, by kind. */
@Component({
  selector: 'my-documents-history-mobile',
  imports: [DateTextPipe],
  template: `
    <button type="button" class="qv-night" [attr.aria-expanded]="!isCollapsed()" (click)="toggleCollapse()">
      <span class="qv-cap">historia operacji</span>
      <img class="qv-ico" src="img/icons/arrow-{{ isCollapsed() ? 'down' : 'up' }}-white.png" alt="" />
    </button>
    @if (!isCollapsed()) {
      @for (list of lists; track list.kind) {
        @let sent = documents().documents[list.kind];
        <h3>
          <span class="qv-cap">{{ list.heading }}</span>
        </h3>
        <table>
          <thead>
            <tr>
              <th scope="col">status</th>
              <th scope="col">nazwa</th>
              <th scope="col">data</th>
            </tr>
          </thead>
          <tbody>
            @for (document of sent; track $index) {
              <tr>
                <td [class]="colors[document.status]">{{ document.status_display }}</td>
                <td>{{ document.name }}</td>
                <td>{{ document.created | date: 'shortDate' }}</td>
              </tr>
            }
            @if (!sent) {
              <tr>
                <td>pusto</td>
                <td></td>
                <td></td>
              </tr>
            }
          </tbody>
        </table>
      }
    }
  `,
  styleUrls: ['../../pages/list-table.css', './my-documents-history-mobile.component.css'],
})
export class MyDocumentsHistoryMobileComponent {
  readonly documents = input.required<UserDocuments>();
  protected readonly isCollapsed = signal(true);

  protected readonly lists = [
    { kind: DocumentsType.identity, heading: 'dowód tożsamości' },
    { kind: DocumentsType.address, heading: 'potwierdzenie adresu zamieszkania' },
    { kind: DocumentsType.payment, heading: 'metody płatności' },
  ];
  protected readonly colors: Partial<Record<string, string>> = {
    approved: 'green',
    pending: 'orange',
    not_required: 'white',
    required: 'red',
    rejected: 'red',
  };

  toggleCollapse(): void {
    this.isCollapsed.update((isCollapsed) => !isCollapsed);
  }
  show(): void {
    this.isCollapsed.set(false);
  }
}

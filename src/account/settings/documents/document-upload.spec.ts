import { TestBed } from '@angular/core/testing';
import { SettingsService } from '../../../core/sportsbook/settings.service';
import { config } from '../../../environments/config';
import { AppType } from '../../../records/app.enums';
import { DocumentsType } from '../../../records/documents.model';
import { AuthorizationService } from '../../../session/authorization.service';
import { DocumentUploadComponent } from './document-upload.component';

it.each([
  { terminalSerialNumber: 'terminal-1', opens: false },
  { terminalSerialNumber: 'x-kioskdesk1', opens: true },
])("offers the browser's file picker at $terminalSerialNumber: $opens", async ({ terminalSerialNumber, opens }) => {
  const own = config.app;
  config.app = AppType.terminal;
  onTestFinished(() => void (config.app = own));
  TestBed.configureTestingModule({
    providers: [
      { provide: SettingsService, useValue: { terminalSerialNumber } },
      { provide: AuthorizationService, useValue: {} },
    ],
  });
  const view = TestBed.createComponent(DocumentUploadComponent);
  view.componentRef.setInput('kind', DocumentsType.identity);
  await view.whenStable();
  const page = view.nativeElement as HTMLElement;
  expect(!!page.querySelector('input[type=file]')).toBe(opens);
  expect(page.textContent.includes('Dokumenty wyślesz z telefonu albo komputera.')).toBe(!opens);
});

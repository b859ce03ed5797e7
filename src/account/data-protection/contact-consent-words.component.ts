import { Component } from '@angular/core';

/**
 * Explains why the operator asks for consent to send offers. The projected content is the link to the privacy policy.
 */
@Component({
  selector: 'contact-consent-words',
  host: { style: 'display: contents' },
  template: `
    <p>Jest dla nas bardzo ważne, aby nasi gracze byli poinformowani rzetelnie i na bieżąco.</p>
    <p>
      Chcemy dzielić się z Tobą najlepszymi ofertami i najnowszymi informacjami. Jednocześnie szanujemy Twoją prywatność
      i nie chcemy być nachalni. Właśnie dlatego stworzyliśmy okienko pop-up, które zapewni Ci pełną kontrolę.
    </p>
    <p>
      Do informowania Cię na bieżąco, potrzebna jest Twoja zgoda na przetwarzanie Twoich danych osobowych w celach
      marketingowych. Zapewniamy, że Twoje dane osobowe są zawsze przechowywane bezpiecznie. Jest to część naszej sekcji
      <ng-content />.
    </p>
  `,
})
export class ContactConsentWordsComponent {}

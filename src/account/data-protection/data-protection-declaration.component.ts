import { Component } from '@angular/core';

@Component({
  selector: 'data-protection-declaration',
  template: `
    <p>
      Oświadczam, że przeczytałem i akceptuję Regulamin oraz politykę prywatności. Polityka prywatności opisuje, jakie
      dane są zbierane oraz jak są wykorzystywane i przetwarzane.
    </p>
    <p>
      Dane osobowe są przetwarzane po to, aby świadczyć usługi. Mogą być profilowane, aby dopasować ofertę do moich
      preferencji, i przekazywane podmiotom trzecim, z którymi współpracuje operator. Operator przestrzega najwyższych
      standardów bezpieczeństwa.
    </p>
    <p>
      W każdej chwili mam prawo dostępu do danych, ich poprawienia, usunięcia i przeniesienia, ograniczenia
      przetwarzania, wniesienia sprzeciwu oraz skargi do organu nadzorczego. Każdą zgodę mogę wycofać w dowolnym
      momencie w panelu użytkownika, w zakładce „edycja profilu”.
    </p>
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--qv-2);
      font-size: var(--qv-text-sm);
      color: var(--qv-ink-2);
    }
  `,
})
export class DataProtectionDeclarationComponent {}

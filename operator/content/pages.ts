/** Pages of the operator's site. They open in the browser or in an iframe of the app. */

const style = `
  body { margin: 0; padding: 16px; background: #F4F2ED; color: #10172B; font: 450 15px/1.5 'Archivo Variable', Roboto, 'Noto Sans', sans-serif; }
  main { max-width: 640px; margin: 0 auto; padding: 8px 16px 16px; background: #fff; border-radius: 12px; }
  h1 { font-size: 28px; line-height: 1.15; } h2 { font-size: 20px; line-height: 1.15; margin-top: 24px; }
  a { color: #1F37D6; } a.button { display: inline-block; padding: 12px 20px; border-radius: 8px; background: #1F37D6; color: #fff; text-decoration: none; font-weight: 680; }
  footer { margin-top: 24px; color: #5F667A; font-size: 13px; }`;

export const page = (title: string, content: string) =>
  `<!doctype html><html lang="pl"><head><meta charset="utf-8"><meta name="viewport" content="width=device-width, initial-scale=1">` +
  `<title>${title}</title><style>${style}</style></head><body><main><h1>${title}</h1>${content}` +
  `<footer>Zakłady są tylko dla osób, które ukończyły 18 lat.</footer></main></body></html>`;

export interface Section {
  title: string;
  content: string;
}

/** A page made from the same texts that the app shows, so that both always agree. */
export const textPage = (title: string, sections: readonly Section[]): string =>
  page(
    title,
    sections
      .map(({ title: heading, content }) => (content.startsWith('<h2>') ? content : `<h2>${heading}</h2>${content}`))
      .join(''),
  );

export const appPage = (version: string): string =>
  page(
    'Aplikacja mobilna',
    `<p>Wersja ${version} na telefony z systemem Android.</p>` +
      '<p><a class="button" href="mobile/quorvapl-pl.apk">Pobierz aplikację</a></p>' +
      '<h2>Jak zainstalować</h2><ul><li>Pobierz plik i otwórz go.</li><li>Zezwól na instalację z tego źródła.</li><li>Zaloguj się tym samym kontem.</li></ul>',
  );

export const pointsPage = page(
  'Nasze lokale',
  '<h2>Karniew</h2><p>Rynek 7, codziennie od 10:00 do 21:00</p>' +
    '<h2>Brzegówka</h2><p>ul. Portowa 12, od poniedziałku do soboty od 11:00 do 20:00</p>' +
    '<h2>Mirów</h2><p>ul. Leśna 3, codziennie od 12:00 do 22:00</p>',
);

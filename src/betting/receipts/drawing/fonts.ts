const WEIGHTS = [300, 400, 600, 800];
const STYLES = ['normal', 'italic'];
const SUBSETS = { latin: 'U+0-FF', 'latin-ext': 'U+100-2AF, U+1E00-1EFF, U+20A0-20CF' };
/** Milliseconds that a receipt waits for its font. After that, it is printed in another font. */
const TIMEOUT = 5_000;

let loading: Promise<unknown> | undefined;

/** Loads the receipts' font once. After a failure, the next receipt tries again. */
export async function loadFonts(): Promise<void> {
  loading ??= Promise.all(faces().map(load)).catch((error: unknown) => {
    console.error('The receipts lack their font', error);
    loading = undefined;
  });
  await Promise.race([loading, new Promise((resolve) => setTimeout(resolve, TIMEOUT))]);
}

const faces = (): FontFace[] =>
  Object.entries(SUBSETS).flatMap(([subset, unicodeRange]) =>
    STYLES.flatMap((style) =>
      WEIGHTS.map((weight) => {
        const file = new URL(`fonts/open-sans-${subset}-${weight}-${style}.woff2`, document.baseURI);
        return new FontFace('Open Sans', `url(${file.href})`, { weight: String(weight), style, unicodeRange });
      }),
    ),
  );

async function load(face: FontFace): Promise<void> {
  document.fonts.add(await face.load());
}

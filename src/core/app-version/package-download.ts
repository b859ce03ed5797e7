/** An Android package is a ZIP archive, which always begins with these bytes. */
const ARCHIVE = [0x50, 0x4b, 0x03, 0x04];

/**
 * Downloads the phone app's new package. `tell` receives the progress in percent, or null if the size is unknown. Fails
 * if the response isn't a package: an error page must never reach the installer.
 */
export async function downloadPackage(
  address: string,
  tell: (percent: number | null) => void,
  signal?: AbortSignal,
): Promise<Blob> {
  const answer = await fetch(address, { signal });
  if (!answer.ok || !answer.body) throw new Error(`${answer.status} ${answer.statusText}`.trim());
  const length = Number(answer.headers.get('Content-Length'));
  const chunks: Uint8Array<ArrayBuffer>[] = [];
  let received = 0;
  tell(length ? 0 : null);
  for (const reader = answer.body.getReader(); ;) {
    const { done, value } = await reader.read();
    if (done) break;
    chunks.push(value);
    received += value.length;
    if (length) tell(Math.min(100, Math.round((received / length) * 100)));
  }
  const file = new Blob(chunks, { type: answer.headers.get('Content-Type') ?? '' });
  const start = new Uint8Array(await file.slice(0, ARCHIVE.length).arrayBuffer());
  if (ARCHIVE.some((byte, at) => start[at] !== byte)) throw new Error('Pobrany plik nie jest pakietem aplikacji');
  return file;
}

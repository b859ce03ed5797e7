import { ErrorHandler, Service } from '@angular/core';
import { environment } from '../../environments/environment';
import { installation } from '../../environments/installation';

type Send = (error: Error) => void;

/**
 * Console messages that aren't reported. Angular logs uncaught errors with the prefix "ERROR", but
 * `ReportingErrorHandler` already reports these errors. A missing JSON file is normal.
 */
const UNREPORTED = /^(ERROR$|cannot load json file: )/;
const MOST_KEPT = 20;
const kept: Error[] = [];
const reported = new WeakSet<object>();
let send: Send = (error) => void (kept.length < MOST_KEPT && kept.push(error));

/**
 * Collects errors from the start of the app. The code that sends them is loaded a few seconds later, so that it doesn't
 * delay the start.
 */
export function startErrorReports(
  endpoint = environment.production ? installation.errorReports : undefined,
  loadClient: (endpoint: string) => Promise<Send> = loadReportClient,
): void {
  if (!endpoint) return;
  addEventListener('error', ({ error, message }) => reportError(error ?? message));
  addEventListener('unhandledrejection', ({ reason }) => reportError(reason));
  reportLogged();
  const load = async () => {
    send = await loadClient(endpoint);
    kept.splice(0).forEach(send);
  };
  // If the code that sends the reports can't be loaded, the app works without error reports.
  setTimeout(() => load().catch(() => undefined), 5000);
}

/**
 * Reports everything that the app logs as an error, because nobody reads the console of a terminal. Each message is
 * reported once.
 */
function reportLogged(): void {
  const log = console.error;
  const logged = new Set<string>();
  console.error = (...data: unknown[]) => {
    log.apply(console, data);
    if (UNREPORTED.test(String(data[0]))) return;
    // The host program throws plain strings. Only the message that the app logs with them says what has failed, so both
    // are reported together.
    const message = data.map((one) => withoutSecrets(one).message).join(': ');
    if (logged.has(message)) return;
    logged.add(message);
    const { name, stack } = data.find((one) => one instanceof Error) ?? {};
    reportError({ name, message, stack });
  };
}

export function reportError(error: unknown): void {
  if (typeof error === 'object' && error) {
    if (reported.has(error)) return;
    reported.add(error);
  }
  send(withoutSecrets(error));
}

@Service()
export class ReportingErrorHandler extends ErrorHandler {
  override handleError(error: unknown): void {
    super.handleError(error);
    reportError(error);
  }
}

/**
 * Returns a copy of an error that is safe to report: without the server's response, and without queries and codes in
 * addresses. Whoever has the code of a ticket or payment can get the money.
 */
export function withoutSecrets(error: unknown): Error {
  const { name = 'Error', message = String(error), stack } = (error ?? {}) as Partial<Error>;
  const clean = new Error(withoutCodes(message));
  clean.name = name;
  clean.stack = stack && withoutCodes(stack);
  return clean;
}

/**
 * Removes queries and codes from addresses. Long parts of a path that contain a capital letter or a digit count as
 * codes, except file names.
 */
const withoutCodes = (text: unknown): string =>
  String(text)
    .replace(/[?#][^\s)]*/g, '')
    .replace(/\/(?=[\w%-]*[A-Z\d])[\w%-]{10,}(?![\w%.-])/g, '/…');

async function loadReportClient(endpoint: string): Promise<Send> {
  const { createReportClient } = await import('./report-client');
  return createReportClient(endpoint);
}

import { ErrorHandler, Service } from '@angular/core';
import { environment } from '../../environments/environment';
import { installation } from '../../environments/installation';

type Send = (error: Error) => void;

/**
 * Log messages that aren't reported. Angular logs the first before an error that `ReportingErrorHandler` reports
 * itself. The second is logged when a content document fails to load: the operator may leave documents out, and
 * visitors lose their connection.
 */
const UNREPORTED = /^(ERROR$|cannot load json file: )/;
/** How many errors are kept until reports can be sent. Further ones say nothing new. */
const MOST_KEPT = 20;
const kept: Error[] = [];
const reported = new WeakSet<object>();
let send: Send = (error) => void (kept.length < MOST_KEPT && kept.push(error));

/** Catches errors from the script's first line on; the code that sends the reports is loaded when the start is over. */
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
  // If the code that sends the reports can't be loaded, there are no reports, and the app goes on as usual.
  setTimeout(() => load().catch(() => undefined), 5000);
}

/**
 * Reports what the app logs: errors that it has caught go to the console, which nobody reads at a terminal. Each
 * message is reported once.
 */
function reportLogged(): void {
  const log = console.error;
  const logged = new Set<string>();
  console.error = (...data: unknown[]) => {
    log.apply(console, data);
    if (UNREPORTED.test(String(data[0]))) return;
    // The host program and its printer throw plain strings that don't say what has failed. The message logged before
    // such a string does, so the two are joined.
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

/** Errors that Angular catches reach the console and the reports. */
@Service()
export class ReportingErrorHandler extends ErrorHandler {
  override handleError(error: unknown): void {
    super.handleError(error);
    reportError(error);
  }
}

/**
 * Makes a copy of an error that is safe to report: only name, text and stack, as a failed request also carries the
 * server's answer. Queries are cut out of addresses, as they may hold phone numbers. So are the codes of tickets and
 * payments: whoever has such a code can get the money.
 */
export function withoutSecrets(error: unknown): Error {
  const { name = 'Error', message = String(error), stack } = (error ?? {}) as Partial<Error>;
  const clean = new Error(withoutCodes(message));
  clean.name = name;
  clean.stack = stack && withoutCodes(stack);
  return clean;
}

/**
 * Cuts queries and codes out of addresses. A long part of an address's path counts as a code if it has a capital or a
 * digit and names no file. `text` is of unknown type, as a thrown or logged value may have anything as its `message`.
 */
const withoutCodes = (text: unknown): string =>
  String(text)
    .replace(/[?#][^\s)]*/g, '')
    .replace(/\/(?=[\w%-]*[A-Z\d])[\w%-]{10,}(?![\w%.-])/g, '/…');

async function loadReportClient(endpoint: string): Promise<Send> {
  const { createReportClient } = await import('./report-client');
  return createReportClient(endpoint);
}

import { captureException, init } from '@sentry/angular';
import { config } from '../../environments/config';

/**
 * Returns a function that reports errors. The reports contain nothing about the user: no clicks, requests, addresses or
 * cookies.
 */
export function createReportClient(endpoint: string): (error: Error) => void {
  const { locale: lang, brand, app, handlers } = config;
  init({
    dsn: endpoint,
    release: config.version,
    defaultIntegrations: false,
    initialScope: { tags: { lang, brand, app, handlers } },
    beforeSend: ({ request, user, breadcrumbs, extra, contexts, ...event }) => {
      void [request, user, breadcrumbs, extra, contexts];
      return event;
    },
  });
  return (error) => void captureException(error);
}

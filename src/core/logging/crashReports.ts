import type { ErrorEvent } from '@sentry/browser';
import { ACCOUNT_ENVIRONMENT, SENTRY } from '../environment';
import { isIgnoreRequire } from './ignoredErrors';

type Reporter = typeof import('@sentry/browser');

/** The crash reporter. It is only loaded if the build has an address for the reports, since its code is large. */
let reporter: Promise<Reporter> | undefined;

/**
 * Removes the query strings from all URLs in a report, since they may contain a code or a token. URLs can be in any
 * field. `sdkProcessingMetadata` is never sent, so it stays as it is.
 */
function withoutQueries({ sdkProcessingMetadata, ...report }: ErrorEvent): ErrorEvent {
  const sent = JSON.stringify(report, (_key, value: unknown) =>
    typeof value === 'string' ? value.replace(/(\/[^\s"'/?]*)\?[^\s"']+/g, '$1') : value,
  );
  return { ...JSON.parse(sent), sdkProcessingMetadata };
}

export function startCrashReports(): void {
  if (!SENTRY) return;
  reporter = import('@sentry/browser').then((sentry) => {
    sentry.init({
      dsn: SENTRY,
      environment: ACCOUNT_ENVIRONMENT,
      tracePropagationTargets: [/^\/api\//],
      beforeSend(report, { originalException }) {
        const error = originalException as { message?: unknown } | null | undefined;
        const message = typeof error?.message === 'string' ? error.message : undefined;
        return isIgnoreRequire({ message }) ? null : withoutQueries(report);
      },
    });
    return sentry;
  });
}

/** Calls `use` as soon as the crash reporter is loaded, in the order of the calls. */
export function withCrashReporter(use: (reporter: Reporter) => void): void {
  reporter?.then(use).catch((error) => console.error('A crash report could not be sent', error));
}

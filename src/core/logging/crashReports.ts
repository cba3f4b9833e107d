import type { ErrorEvent } from '@sentry/browser';
import { ACCOUNT_ENVIRONMENT, SENTRY } from '../environment';
import { isIgnoreRequire } from './ignoredErrors';

type Reporter = typeof import('@sentry/browser');

/** Its code is large, so only a build that names an address for the reports fetches it. */
let reporter: Promise<Reporter> | undefined;

/**
 * The query of an address may hold a code or a token. Addresses stand all over a report: that of the page, those
 * of requests, and those in texts. What the reporter keeps for itself is not sent.
 */
function withoutQueries({ sdkProcessingMetadata, ...report }: ErrorEvent): ErrorEvent {
  const sent = JSON.stringify(report, (_key, value: unknown) =>
    typeof value === 'string' ? value.replace(/(\/[^\s"'/?]*)\?[^\s"']+/g, '$1') : value,
  );
  return { ...JSON.parse(sent), sdkProcessingMetadata };
}

/** Reports what goes wrong to the makers, if the build names an address for it. */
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

/** Hands something to the reporter as soon as it is there, in the order of the calls. */
export function tellCrashReporter(tell: (reporter: Reporter) => void): void {
  reporter?.then(tell).catch((error) => console.error('A report was lost', error));
}

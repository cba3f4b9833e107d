import { init } from '@sentry/browser';
import { ACCOUNT_ENVIRONMENT, SENTRY } from '#/core/environment';
import { isIgnoreRequire } from '#/core/logging/ignoredErrors';

/** Reports what goes wrong to the makers, if the build names an address for it. */
export function startCrashReports(): void {
  if (!SENTRY) return;
  init({
    dsn: SENTRY,
    environment: ACCOUNT_ENVIRONMENT,
    tracePropagationTargets: [/^\/api\//],
    beforeSend(report, { originalException }) {
      const error = originalException as { message?: unknown } | null | undefined;
      const message = typeof error?.message === 'string' ? error.message : undefined;
      return isIgnoreRequire({ message }) ? null : report;
    },
  });
}

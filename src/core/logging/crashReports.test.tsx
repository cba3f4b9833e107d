import { afterEach, expect, it, vi } from 'vitest';
import { startCrashReports, withCrashReporter } from './crashReports';

vi.mock('../environment', () => ({ SENTRY: 'https://key@127.0.0.1/1', ACCOUNT_ENVIRONMENT: 'Tovra' }));
const pageOfTest = window.location.href;
afterEach(() => history.replaceState(null, '', pageOfTest));

it('a crash report contains URLs, but not their queries, which may be secret', async () => {
  history.replaceState(null, '', '/link/alexa?code=secret-of-first-page');
  startCrashReports();
  const reports = await collectReports();

  history.replaceState(null, '', '/link/alexa?code=secret-of-next-page&state=x');
  await fetch('/accounts?token=secret-of-request');
  const error = new Error('No answer from https://cloud.example/login?password=secret-of-error (why?)');
  withCrashReporter((reporter) => void reporter.captureException(error));

  await expect.poll(() => reports.join()).toContain('No answer from https://cloud.example/login (why?)');
  expect(reports.join()).toContain('/link/alexa');
  expect(reports.join()).toContain('/accounts');
  expect(reports.join().match(/secret-of-\w+/g)).toBeNull();
});

/** Returns a list to which each report is added when it is sent. */
async function collectReports() {
  const reports: string[] = [];
  await new Promise<void>((resolve) => {
    withCrashReporter((reporter) => {
      reporter.getClient()!.on('beforeEnvelope', (report) => reports.push(JSON.stringify(report)));
      resolve();
    });
  });
  return reports;
}

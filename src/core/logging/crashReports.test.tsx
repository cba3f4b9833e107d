import { afterEach, expect, test, vi } from 'vitest';
import { startCrashReports, withCrashReporter } from './crashReports';

vi.mock('../environment', () => ({ SENTRY: 'https://key@127.0.0.1/1', ACCOUNT_ENVIRONMENT: 'Tovra' }));
const home = window.location.href;
afterEach(() => history.replaceState(null, '', home));

test('reports contain URLs, but not their queries', async () => {
  const sent: string[] = [];
  history.replaceState(null, '', '/link/alexa?code=secret-1');
  startCrashReports();
  await new Promise<void>((started) =>
    withCrashReporter((reporter) => {
      reporter.getClient()?.on('beforeEnvelope', (envelope) => sent.push(JSON.stringify(envelope)));
      started();
    }),
  );
  history.replaceState(null, '', '/link/alexa?code=secret-2&state=x');
  await fetch('/accounts?token=secret-3');
  withCrashReporter((reporter) => {
    reporter.captureException(
      new Error('No answer from https://cloud.example/login?password=secret-4 (why?)'),
    );
  });
  await expect.poll(() => sent.join()).toContain('No answer from https://cloud.example/login (why?)');
  expect(sent.join()).toContain('/link/alexa');
  expect(sent.join()).toContain('/accounts');
  expect(sent.join()).not.toContain('secret');
});

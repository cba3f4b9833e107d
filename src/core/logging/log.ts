import { getUserId } from '../account/accountSlice';
import { getState } from '../store/storeAccess';
import { withCrashReporter } from './crashReports';
import { LogLevel } from './logger';

/**
 * Whether `log` and `warn` print to the console. If so, warnings aren't sent to the crash reporter. Only true in tests.
 */
export let isDebugMode = false;
export const setDebugMode = (on: boolean): void => {
  isDebugMode = on;
};

const APP_SCOPE = 'tovra';

/** Logs a note for developers. It is printed in debug mode, and never sent anywhere. */
export const log = (...parts: unknown[]): void => report(LogLevel.Log, APP_SCOPE, parts);
/** Like `log`, with the name of the calling function as the scope. */
export const logS = (scope: string | undefined, ...parts: unknown[]): void =>
  report(LogLevel.Log, scope, parts);
/** Sends a warning to the crash reporter. Say what has failed, but never include a token, password or key. */
export const warn = (...parts: unknown[]): void => report(LogLevel.Warning, APP_SCOPE, parts);
/** Like `warn`, with the name of the calling function as the scope. */
export const warnS = (scope: string | undefined, ...parts: unknown[]): void =>
  report(LogLevel.Warning, scope, parts);

function report(level: 'log' | 'warning', scope = 'App', parts: unknown[]): void {
  const message = parts.map(textOf).join(' ');
  const labels = { Scope: `App: ${scope}`, userID: currentUserId() };
  const isReported = level === LogLevel.Warning && !isDebugMode;
  if (isDebugMode) {
    const line = [level, ' - scope: ', scope, ' msg: ', message];
    if (level === LogLevel.Warning) console.warn(...line);
    console.log(...line);
  }
  withCrashReporter((reporter) => {
    // The tags are set first, so that the warning has its own tags and not those of the last call.
    reporter.getCurrentScope().setTags(labels);
    if (isReported) reporter.captureMessage(message, level);
  });
}

function textOf(part: unknown): string {
  try {
    return String(part);
  } catch {
    return Object.prototype.toString.call(part);
  }
}

function currentUserId(): string {
  try {
    return getUserId(getState());
  } catch {
    return ''; // the store is still being created
  }
}

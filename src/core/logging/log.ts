import { getUserId } from '../account/accountSlice';
import { getState } from '../store/storeAccess';
import { tellCrashReporter } from './crashReports';
import { LogLevel } from './logger';

/** Prints every call below and keeps warnings away from the crash reporter. Off in every build. */
export let isDebugMode = false;
export const setDebugMode = (on: boolean): void => {
  isDebugMode = on;
};

const APP_SCOPE = 'tovra';

/** A note for developers: printed in debug mode, never sent anywhere. */
export const log = (...parts: unknown[]): void => report(LogLevel.Log, APP_SCOPE, parts);
/** `log` under the name of the calling routine. */
export const logS = (scope: string | undefined, ...parts: unknown[]): void =>
  report(LogLevel.Log, scope, parts);
/** A warning for the crash reporter. Name what failed, never a token, password or key. */
export const warn = (...parts: unknown[]): void => report(LogLevel.Warning, APP_SCOPE, parts);
/** `warn` under the name of the calling routine. */
export const warnS = (scope: string | undefined, ...parts: unknown[]): void =>
  report(LogLevel.Warning, scope, parts);

function report(level: 'log' | 'warning', scope = 'App', parts: unknown[]): void {
  const message = parts.map(textOf).join(' ');
  const labels = { Scope: `App: ${scope}`, userID: currentUserId() };
  const isForMakers = level === LogLevel.Warning && !isDebugMode;
  if (isDebugMode) {
    const line = [level, ' - scope: ', scope, ' msg: ', message];
    if (level === LogLevel.Warning) console.warn(...line);
    console.log(...line);
  }
  tellCrashReporter((reporter) => {
    // The labels come first, so that the warning carries its own and not those of the last call.
    reporter.getCurrentScope().setTags(labels);
    if (isForMakers) reporter.captureMessage(message, level);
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
    return ''; // the store is still being made
  }
}

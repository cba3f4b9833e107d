import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions, accountSlice } from '../account/accountSlice';
import { dispatch, provideStore } from '../store/storeAccess';
import { createTestStore } from '../store/testing/createTestStore';
import { log, logS, setDebugMode, warn, warnS } from './log';

/** The messages that the crash reporter has received, with their tags. */
const reports = vi.hoisted(() => [] as object[]);
vi.mock('./crashReports', () => {
  const tags = {};
  const reporter = {
    getCurrentScope: () => ({ setTags: (added: object) => Object.assign(tags, added) }),
    captureMessage: (message: string, level: string) => reports.push({ message, level, ...tags }),
  };
  return { withCrashReporter: (use: (to: typeof reporter) => void) => use(reporter) };
});
const printLog = vi.spyOn(console, 'log');
const printWarning = vi.spyOn(console, 'warn');

beforeEach(() => {
  reports.length = 0;
  printLog.mockReset().mockReturnValue();
  printWarning.mockReset().mockReturnValue();
});

it('reports a warning without a user while the app is still creating its store', () => {
  provideStore(undefined as never);
  warn('too early', new Error('no store yet'));
  expect(reports).toEqual([
    { message: 'too early Error: no store yet', level: 'warning', Scope: 'App: tovra', userID: '' },
  ]);
});

describe('for a user who is logged in', () => {
  beforeEach(() => {
    createTestStore([accountSlice]);
    dispatch(accountActions.updateProfile({ id: 'ada' }));
  });

  it('a warning is reported with its scope and the user, and not printed', () => {
    warnS('first', 'a', 1);
    expect(reports).toEqual([{ message: 'a 1', level: 'warning', Scope: 'App: first', userID: 'ada' }]);
    expect(printLog).not.toHaveBeenCalled();
  });

  it('a warning without a scope or message is reported as well', () => {
    warnS(undefined);
    expect(reports).toEqual([{ message: '', level: 'warning', Scope: 'App: App', userID: 'ada' }]);
  });

  it('a note is neither reported nor printed', () => {
    logS('quiet', 'note');
    expect(reports).toEqual([]);
    expect(printLog).not.toHaveBeenCalled();
  });
});

describe('in debug mode', () => {
  beforeEach(() => setDebugMode(true));
  afterEach(() => setDebugMode(false));

  it('notes are printed', () => {
    log('note');
    expect(printLog).toHaveBeenCalledExactlyOnceWith('log', ' - scope: ', 'tovra', ' msg: ', 'note');
    expect(printWarning).not.toHaveBeenCalled();
  });

  it('warnings are printed, and not reported', () => {
    warnS('scope', 'careful');
    const line = ['warning', ' - scope: ', 'scope', ' msg: ', 'careful'];
    expect(printLog).toHaveBeenCalledExactlyOnceWith(...line);
    expect(printWarning).toHaveBeenCalledExactlyOnceWith(...line);
    expect(reports).toEqual([]);
  });
});

import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions, accountSlice } from '../account/accountSlice';
import { dispatch, provideStore } from '../store/storeAccess';
import { createTestStore } from '../store/testing/createTestStore';
import { log, logS, setDebugMode, warn, warnS } from './log';

/** The messages that the app has sent to the crash reporter, with their tags. */
let reports: object[];
/** The reporter keeps its tags, and adds them to each message. */
let tags: object;
vi.mock('./crashReports', () => {
  const reporter = {
    getCurrentScope: () => ({ setTags: (added: object) => Object.assign(tags, added) }),
    captureMessage: (message: string, level: string) => reports.push({ message, level, ...tags }),
  };
  return { withCrashReporter: (use: (to: typeof reporter) => void) => use(reporter) };
});

let printed: { log: string[]; warn: string[] };
beforeEach(() => {
  reports = [];
  tags = {};
  printed = { log: [], warn: [] };
  vi.spyOn(console, 'log').mockImplementation((...parts) => void printed.log.push(parts.join('')));
  vi.spyOn(console, 'warn').mockImplementation((...parts) => void printed.warn.push(parts.join('')));
});
afterEach(() => void vi.restoreAllMocks());

describe('outside debug mode,', () => {
  beforeEach(() => {
    createTestStore([accountSlice]);
    dispatch(accountActions.updateProfile({ id: 'ada' }));
  });

  const report = { message: 'no image 404', level: 'warning', userID: 'ada' };

  it('`warn` reports the scope "tovra", and prints nothing', () => {
    warn('no image', 404);

    expect(reports).toEqual([{ ...report, Scope: 'App: tovra' }]);
    expect(printed).toEqual({ log: [], warn: [] });
  });

  it.each([
    { scope: 'firmware', reported: 'App: firmware' },
    { scope: undefined, reported: 'App: App' },
  ])('`warnS` reports the scope $scope as $reported, and prints nothing', ({ scope, reported }) => {
    warnS(scope, 'no image', 404);

    expect(reports).toEqual([{ ...report, Scope: reported }]);
    expect(printed).toEqual({ log: [], warn: [] });
  });

  it('a warning is reported without a user before the store exists', () => {
    provideStore(undefined as never);

    warnS('firmware', 'too early', new Error('no store yet'));

    expect(reports).toEqual([
      { message: 'too early Error: no store yet', level: 'warning', Scope: 'App: firmware', userID: '' },
    ]);
  });

  it('a note is neither reported nor printed', () => {
    logS('firmware', 'up to date');
    expect(reports).toEqual([]);
    expect(printed).toEqual({ log: [], warn: [] });
  });
});

describe('in debug mode,', () => {
  beforeEach(() => setDebugMode(true));
  afterEach(() => setDebugMode(false));

  it('a note from `log` is printed with the scope "tovra"', () => {
    log('up to date');
    expect(printed).toEqual({ log: ['log - scope: tovra msg: up to date'], warn: [] });
  });

  it('a warning is printed as a warning and also as a note, but not reported', () => {
    warnS('firmware', 'no image');

    const line = 'warning - scope: firmware msg: no image';
    expect(printed).toEqual({ log: [line], warn: [line] });
    expect(reports).toEqual([]);
  });
});

import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions, accountSlice } from '../account/accountSlice';
import { dispatch, provideStore } from '../store/storeAccess';
import { createTestStore } from '../store/testing/createTestStore';
import { log, logS, setDebugMode, warn, warnS } from './log';

// `logS` and `warnS` get a scope first, such as "firmware". For `log` and `warn`, the scope is always "tovra".

/** The messages that the crash reporter has received, with their tags. */
const reports = vi.hoisted(() => [] as object[]);
vi.mock('./crashReports', () => {
  const tags = {}; // like the real reporter, it adds the last tags to each message
  const reporter = {
    getCurrentScope: () => ({ setTags: (added: object) => Object.assign(tags, added) }),
    captureMessage: (message: string, level: string) => reports.push({ message, level, ...tags }),
  };
  return { withCrashReporter: (use: (to: typeof reporter) => void) => use(reporter) };
});

/** The lines that were printed to the console, by the function that printed them. */
let printed: { log: string[]; warn: string[] };
beforeEach(() => {
  reports.length = 0;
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

  it('a warning is reported with its scope and the user, and not printed', () => {
    warnS('firmware', 'no image', 404);
    expect(reports).toEqual([
      { message: 'no image 404', level: 'warning', Scope: 'App: firmware', userID: 'ada' },
    ]);
    expect(printed).toEqual({ log: [], warn: [] });
  });

  it('a warning without a scope or message is reported as well', () => {
    const noScope = undefined;
    warnS(noScope);

    const defaultScope = 'App: App'; // each scope begins with "App: "
    expect(reports).toEqual([{ message: '', level: 'warning', Scope: defaultScope, userID: 'ada' }]);
  });

  it('a warning is reported without a user while the app is still creating its store', () => {
    const noStore = undefined as never;
    provideStore(noStore);
    warn('too early', new Error('no store yet'));
    expect(reports).toEqual([
      { message: 'too early Error: no store yet', level: 'warning', Scope: 'App: tovra', userID: '' },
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

  it('a note is printed with `console.log`', () => {
    log('up to date');
    expect(printed).toEqual({ log: ['log - scope: tovra msg: up to date'], warn: [] });
  });

  // `console.log` prints all messages. Warnings are printed with `console.warn` as well.
  it('a warning is printed with both functions of the console, and not reported', () => {
    warnS('firmware', 'no image');
    const line = 'warning - scope: firmware msg: no image';
    expect(printed).toEqual({ log: [line], warn: [line] });
    expect(reports).toEqual([]);
  });
});

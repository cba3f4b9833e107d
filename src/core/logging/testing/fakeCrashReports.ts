/*
 * A crash reporter that sends nothing. Tests use it in place of the real one:
 *
 *     vi.mock('./crashReports', () => import('./testing/fakeCrashReports'));
 */

/** The reported messages, with their tags. */
export const reports: object[] = [];

/** The real reporter also keeps its tags, and adds them to each message. */
const tags = {};

const reporter = {
  getCurrentScope: () => ({ setTags: (added: object) => Object.assign(tags, added) }),
  captureMessage: (message: string, level: string) => reports.push({ message, level, ...tags }),
};

export const withCrashReporter = (use: (to: typeof reporter) => void): void => use(reporter);

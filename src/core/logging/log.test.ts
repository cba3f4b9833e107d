import { configureStore } from '@reduxjs/toolkit';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { accountActions, accountSlice } from '../account/accountSlice';
import { createTestStore } from '../store/testing/createTestStore';
import { actionMirror } from './actionMirror';
import { log, logS, setDebugMode, warn, warnS } from './log';
import { Logger } from './logger';

const { reports, sent } = vi.hoisted(() => ({ reports: [] as unknown[], sent: [] as unknown[] }));

/** Collects each report with its tags. */
vi.mock('./crashReports', () => {
  const labels = {};
  const reporter = {
    getCurrentScope: () => ({ setTags: (more: object) => Object.assign(labels, more) }),
    captureMessage: (message: string, level: string) => reports.push({ message, level, ...labels }),
  };
  return { withCrashReporter: (use: (to: typeof reporter) => void) => use(reporter) };
});
vi.mock('./debugSocket', async (original) => ({
  ...(await original<object>()),
  debugSocket: { send: (event: string, payload: object) => sent.push({ event, ...payload }) },
}));

const printed = vi.spyOn(console, 'log').mockImplementation(() => {});
const printedWarnings = vi.spyOn(console, 'warn').mockImplementation(() => {});

beforeEach(() => {
  reports.length = 0;
  sent.length = 0;
  vi.clearAllMocks();
});
afterEach(() => setDebugMode(false));

it("reports warnings with their scope and user, and doesn't report notes", () => {
  warn('too early', new Error('no store yet'));
  const store = createTestStore([accountSlice]);
  store.dispatch(accountActions.updateProfile({ id: 'ada' }));
  logS('quiet', 'note');
  warnS('first', 'a', 1);
  warnS(undefined);
  expect(reports).toEqual([
    { message: 'too early Error: no store yet', level: 'warning', Scope: 'App: tovra', userID: '' },
    { message: 'a 1', level: 'warning', Scope: 'App: first', userID: 'ada' },
    { message: '', level: 'warning', Scope: 'App: App', userID: 'ada' },
  ]);
  expect(printed).not.toHaveBeenCalled();
});

it('prints instead of reporting in debug mode', () => {
  setDebugMode(true);
  log('note');
  warnS('scope', 'careful');
  expect(printed.mock.calls).toEqual([
    ['log', ' - scope: ', 'tovra', ' msg: ', 'note'],
    ['warning', ' - scope: ', 'scope', ' msg: ', 'careful'],
  ]);
  expect(printedWarnings).toHaveBeenCalledTimes(1);
  expect(reports).toEqual([]);
});

it('prints and mirrors tagged lines only in development, and never those with muted tags', () => {
  const logger = new Logger();
  logger.error('Tag', 'unheard');
  logger.isDevMode = true;
  logger.error('Tag', 'a', 1);
  logger.warn('CloudConnectionManager', 'muted');
  expect(printed.mock.calls).toEqual([['\x1b[31mTag\x1b[0m:', 'a', 1]]);
  expect(sent).toEqual([{ event: 'SUBSCRIBE_CONSOLE', tag: 'Tag', args: [['a', 1]], platform: 'android' }]);
});

it('mirrors actions with the state before and after them, but without secrets', () => {
  const devices = { a: { name: 'Lamp', aesKey: 'secret-key', accessToken: 'secret-token' } };
  const store = configureStore({
    reducer: { account: accountSlice.reducer, devices: () => devices },
    middleware: (defaults) => defaults().concat(actionMirror),
  });
  store.dispatch(accountActions.setAccountToken('secret-login'));
  store.dispatch({ type: 'wifi/setWifiCredentials', payload: { ssid: 'home', password: 'secret-password' } });
  store.dispatch({ type: 'signal/audioStream' });
  expect(sent).toMatchObject([
    {
      event: 'SUBSCRIBE_STORE_ACTION',
      actionType: 'account/setAccountToken',
      prev: { account: { accountToken: '' } },
      next: { devices: { a: { name: 'Lamp' } } },
    },
    { actionType: 'wifi/setWifiCredentials', payload: { ssid: 'home' } },
  ]);
  expect(JSON.stringify(sent)).not.toContain('secret');
});

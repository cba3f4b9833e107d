import { beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions, accountSlice, getAccountToken } from '#/core/account/accountSlice';
import { RequestFailure } from '#/core/requests/request';
import { createTestStore } from '#/core/store/testing/createTestStore';
import type { AlertRequest } from '#/ui/alerts/AlertProvider';
import { connectionTimeouts } from '../../connectionTimeouts';
import { authService } from './authService';
import { callWithErrorPolicy, type SpecialOperation } from './errorPolicy';
import { isRefusedLogin, noteRefusedLogin } from './refusedLogin';

const { start, startUnlessRunning, network } = vi.hoisted(() => ({
  start: vi.fn(),
  startUnlessRunning: vi.fn(),
  network: { isConnected: true },
}));
vi.mock('./cloudHealthCheck', () => ({ cloudHealthCheck: { start, startUnlessRunning } }));
vi.mock('#/platform/network', () => ({ getNetworkState: async () => network }));
const profile = vi.spyOn(authService, 'profile');
Object.assign(connectionTimeouts, { refusedLogin: 0, refusedInBackground: 0 });
const store = createTestStore([accountSlice]);
const setToken = (token: string) => store.dispatch(accountActions.setAccountToken(token));

const shown: AlertRequest[] = [];
const handleLogout = vi.fn();
beforeEach(() => {
  shown.length = 0;
  vi.clearAllMocks();
  setToken('');
});

const refusal = (status: number, data: unknown = {}) =>
  new RequestFailure(`Request failed with status code ${status}`, 'http://cloud/x', {
    status,
    headers: {},
    data,
  });

function logInWith(boundToken: string) {
  setToken(boundToken);
  const show = (alert: AlertRequest) => shown.push(alert);
  return { boundToken, readAccountToken: () => getAccountToken(store.getState()), show, handleLogout };
}

/** Returns what the caller gets if the cloud refuses a call with this failure. */
async function endOf(failure: unknown, { token = '', operation }: Given = {}) {
  return callWithErrorPolicy(() => Promise.reject(failure), logInWith(token), operation).then(
    (result) => ({ result }),
    (error: unknown) => ({ error }),
  );
}
interface Given {
  token?: string;
  operation?: SpecialOperation;
}

const tryAgain = 'Error occurred please try again!';

describe('a refusal that concerns the user', () => {
  it.each([
    ['a wrong password', 401, {}, 'Unauthorized', 'You have entered an incorrect e-mail or password'],
    ['an unknown path', 404, { token: 't' }, 'Not Found', tryAgain],
    ['an invalid registration', 400, { operation: 'register' }, 'Bad Request', tryAgain],
  ] as [string, number, Given, string, string][])(
    'is shown once: %s',
    async (_, status, given, title, message) => {
      expect(await endOf(refusal(status), given)).toEqual({ result: undefined });
      expect(shown).toEqual([{ title, message }]);
    },
  );

  it('has a title, whatever the status', async () => {
    await endOf(refusal(415));
    expect(shown[0]?.title).toBeTruthy();
  });
});

describe('a refusal that the caller handles', () => {
  const tooMany = refusal(429);
  const noAnswer = new RequestFailure('Network Error', 'http://cloud/x');
  const unknownDevice = refusal(404);
  const wrongPassword = { code: 'incorrect_password' };
  it.each([
    ['too many requests', tooMany, {}, { error: tooMany }],
    ['no answer', noAnswer, {}, { error: noAnswer }],
    ['a device that is not there', unknownDevice, { operation: 'setDeviceState' }, { error: unknownDevice }],
    [
      'a known address',
      refusal(400, { statusCode: 409 }),
      { operation: 'register' },
      { error: { statusCode: 409 } },
    ],
    [
      'a wrong old password',
      refusal(400, wrongPassword),
      { operation: 'changePassword', token: 't' },
      { result: wrongPassword },
    ],
    [
      'a new password that is refused without a reason',
      refusal(400, ''),
      { operation: 'changePassword', token: 't' },
      { result: {} },
    ],
  ] as [string, Error, Given, object][])('shows no alert: %s', async (_, failure, given, end) => {
    expect(await endOf(failure, given)).toEqual(end);
    expect(shown).toEqual([]);
    expect(start).not.toHaveBeenCalled();
  });
});

it('checks the cloud after a server error, without an alert', async () => {
  expect(await endOf(refusal(503), { token: 't' })).toEqual({ error: 'Request failed with status code 503' });
  expect(shown).toEqual([]);
  expect(start).toHaveBeenCalledOnce();
});

it.each([
  ['probes a cloud that gives no answer', true, 1],
  ['does not probe the cloud if the phone has no network', false, 0],
])('%s', async (_, isConnected, starts) => {
  Object.assign(network, { isConnected });
  await endOf(new RequestFailure('Network Error', 'http://cloud/x'));
  expect(startUnlessRunning).toHaveBeenCalledTimes(starts);
  expect(start).not.toHaveBeenCalled();
});

describe('a token that the cloud refuses', () => {
  beforeEach(() => {
    profile.mockRejectedValue(refusal(401));
  });

  it('is checked once more before the user is logged out', async () => {
    profile.mockResolvedValue({ isConfirmedEmail: true });
    const call = vi.fn(async () => 'done').mockRejectedValueOnce(refusal(401));
    expect(await callWithErrorPolicy(call, logInWith('good'))).toBe('done');
    expect(shown).toEqual([]);
  });

  it('logs the user out after they have confirmed the alert', async () => {
    expect(await endOf(refusal(401), { token: 't' })).toEqual({ result: undefined });
    expect(shown).toMatchObject([{ message: expect.stringContaining('Please login again') }]);
    expect(handleLogout).not.toHaveBeenCalled();
    shown[0]?.onPress?.();
    expect(handleLogout).toHaveBeenCalledOnce();
  });

  it('does not end a newer login', async () => {
    await endOf(refusal(401), { token: 'old' });
    setToken('new');
    shown[0]?.onPress?.();
    expect(handleLogout).not.toHaveBeenCalled();
  });

  it('does not end a later login with the same token', async () => {
    await endOf(refusal(401), { token: 't' });
    expect(isRefusedLogin('t')).toBe(true);
    setToken('');
    setToken('t');
    expect(isRefusedLogin('t')).toBe(false);
    await endOf(refusal(401), { token: 't' });
    expect(shown).toHaveLength(2);
  });

  it.each([
    ['stays valid if the cloud accepts it again within a minute', 4, false],
    ['counts as refused if the cloud keeps refusing it for a minute', 5, true],
  ])('%s', async (_, refusals, isRefused) => {
    setToken('t');
    profile.mockResolvedValue({});
    for (let time = 0; time < refusals; time++) profile.mockRejectedValueOnce(refusal(401));
    noteRefusedLogin('t', refusal(401));
    await vi.waitFor(() => expect(profile).toHaveBeenCalledTimes(5));
    await vi.waitFor(() => expect(isRefusedLogin('t')).toBe(isRefused));
  });
});

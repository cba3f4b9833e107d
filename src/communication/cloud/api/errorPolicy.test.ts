import { beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions, accountSlice, getAccountToken } from '#/core/account/accountSlice';
import { RequestFailure } from '#/core/requests/request';
import { dispatch, getState } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import type { AlertRequest } from '#/ui/alerts/AlertProvider';
import { connectionTimeouts } from '../../connectionTimeouts';
import { authService } from './authService';
import { cloudHealthCheck } from './cloudHealthCheck';
import { callWithErrorPolicy, type SpecialOperation } from './errorPolicy';
import { isRefusedLogin, noteRefusedLogin } from './refusedLogin';

const getNetworkState = vi.hoisted(() => vi.fn());
vi.mock('#/platform/network', () => ({ getNetworkState }));
Object.assign(connectionTimeouts, { refusedLogin: 0, refusedInBackground: 0 });

const showAlert = vi.fn<(alert: AlertRequest) => void>();
const handleLogout = vi.fn();
const checkCloud = vi.spyOn(cloudHealthCheck, 'start');
const checkCloudUnlessRunning = vi.spyOn(cloudHealthCheck, 'startUnlessRunning');
/** The request that checks whether a refused token is still valid. */
const requestProfile = vi.spyOn(authService, 'profile');

createTestStore([accountSlice]);
const noAnswer = new RequestFailure('Network Error', 'http://cloud/x');

beforeEach(() => {
  vi.clearAllMocks();
  checkCloud.mockReturnValue();
  checkCloudUnlessRunning.mockReturnValue();
  getNetworkState.mockResolvedValue({ isConnected: true });
  logIn('');
});

describe('an alert is shown for', () => {
  it.each<[string, { status: number; call?: CallOptions; alert: AlertRequest }]>([
    [
      'a wrong password',
      {
        status: 401,
        alert: { title: 'Unauthorized', message: 'You have entered an incorrect e-mail or password' },
      },
    ],
    [
      'an unknown path',
      {
        status: 404,
        call: { token: 'valid' },
        alert: { title: 'Not Found', message: 'Error occurred please try again!' },
      },
    ],
    [
      'an invalid registration',
      {
        status: 400,
        call: { operation: 'register' },
        alert: { title: 'Bad Request', message: 'Error occurred please try again!' },
      },
    ],
  ])('%s', async (_, { status, call, alert }) => {
    expect(await makeFailingCall(createRefusal(status), call)).toBeUndefined();
    expect(showAlert).toHaveBeenCalledExactlyOnceWith(alert);
  });

  it('a status without its own texts, with a general title', async () => {
    await makeFailingCall(createRefusal(415));
    expect(showAlert.mock.calls[0]![0].title).toBeTruthy();
  });
});

describe('a failure that the caller handles', () => {
  it.each<[string, { failure: RequestFailure; operation?: SpecialOperation }]>([
    ['too many requests', { failure: createRefusal(429) }],
    ['no answer', { failure: noAnswer }],
    ['a command to an unknown device', { failure: createRefusal(404), operation: 'setDeviceState' }],
  ])('is passed on without an alert: %s', async (_, { failure, operation }) => {
    await expect(makeFailingCall(failure, { operation })).rejects.toBe(failure);
    expect(showAlert).not.toHaveBeenCalled();
    expect(checkCloud).not.toHaveBeenCalled();
  });

  it('is passed on without an alert if an address is already registered', async () => {
    const failure = createRefusal(400, { statusCode: 409 });
    await expect(makeFailingCall(failure, { operation: 'register' })).rejects.toEqual({ statusCode: 409 });
    expect(showAlert).not.toHaveBeenCalled();
    expect(checkCloud).not.toHaveBeenCalled();
  });

  it.each([
    ['a reason', { body: { code: 'incorrect_password' }, result: { code: 'incorrect_password' } }],
    ['no reason', { body: '', result: {} }],
  ])('is returned without an alert if a new password is refused with %s', async (_, { body, result }) => {
    const call = makeFailingCall(createRefusal(400, body), { token: 'valid', operation: 'changePassword' });
    expect(await call).toEqual(result);
    expect(showAlert).not.toHaveBeenCalled();
    expect(checkCloud).not.toHaveBeenCalled();
  });
});

describe('the cloud is checked', () => {
  it('after a server error, without an alert', async () => {
    const call = makeFailingCall(createRefusal(503), { token: 'valid' });
    await expect(call).rejects.toBe('Request failed with status code 503');
    expect(showAlert).not.toHaveBeenCalled();
    expect(checkCloud).toHaveBeenCalledOnce();
  });

  it('if it gives no answer, unless a check is running', async () => {
    await makeFailingCall(noAnswer).catch(() => {});
    expect(checkCloudUnlessRunning).toHaveBeenCalledOnce();
    expect(checkCloud).not.toHaveBeenCalled();
  });

  it('only while the phone has a network', async () => {
    getNetworkState.mockResolvedValue({ isConnected: false });
    await makeFailingCall(noAnswer).catch(() => {});
    expect(checkCloudUnlessRunning).not.toHaveBeenCalled();
    expect(checkCloud).not.toHaveBeenCalled();
  });
});

describe('a token that the cloud refuses', () => {
  const refusal = createRefusal(401);

  it('is checked once more, and the call is repeated if it is valid after all', async () => {
    requestProfile.mockResolvedValue({ isConfirmedEmail: true });
    const call = vi.fn(async () => 'done').mockRejectedValueOnce(refusal);

    expect(await callWithErrorPolicy(call, logIn('valid'))).toBe('done');
    expect(showAlert).not.toHaveBeenCalled();
  });

  it('logs the user out, but only after they have confirmed the alert', async () => {
    requestProfile.mockRejectedValue(refusal);
    expect(await makeFailingCall(refusal, { token: 'revoked' })).toBeUndefined();
    expect(showAlert).toHaveBeenCalledOnce();
    expect(showAlert.mock.calls[0]![0].message).toContain('Please login again');
    expect(handleLogout).not.toHaveBeenCalled();

    confirmAlert();
    expect(handleLogout).toHaveBeenCalledOnce();
  });

  it('does not end a newer login when the alert is confirmed', async () => {
    requestProfile.mockRejectedValue(refusal);
    await makeFailingCall(refusal, { token: 'revoked' });
    logIn('new');

    confirmAlert();
    expect(handleLogout).not.toHaveBeenCalled();
  });

  it('is no longer refused after a new login that gets the same token', async () => {
    requestProfile.mockRejectedValue(refusal);
    await makeFailingCall(refusal, { token: 'revoked' });
    expect(isRefusedLogin('revoked')).toBe(true);

    logIn('');
    logIn('revoked');
    expect(isRefusedLogin('revoked')).toBe(false);

    await makeFailingCall(refusal, { token: 'revoked' });
    expect(showAlert).toHaveBeenCalledTimes(2);
  });
});

describe('a token that the cloud refuses in the background', () => {
  const refusal = createRefusal(401);

  it('is still valid if the fifth check succeeds', async () => {
    logIn('valid');
    for (let check = 1; check <= 4; check++) requestProfile.mockRejectedValueOnce(refusal);
    requestProfile.mockResolvedValue({});

    noteRefusedLogin('valid', refusal);

    await vi.waitFor(() => expect(requestProfile).toHaveBeenCalledTimes(5));
    await untilCheckIsOver();
    expect(isRefusedLogin('valid')).toBe(false);
  });

  it('counts as refused if all five checks fail', async () => {
    logIn('revoked');
    requestProfile.mockRejectedValue(refusal);

    noteRefusedLogin('revoked', refusal);

    await vi.waitFor(() => expect(isRefusedLogin('revoked')).toBe(true));
    expect(requestProfile).toHaveBeenCalledTimes(5);
  });

  it('is checked again if the cloud refuses it again later', async () => {
    logIn('valid');
    requestProfile.mockResolvedValue({});
    noteRefusedLogin('valid', refusal);
    await vi.waitFor(() => expect(requestProfile).toHaveBeenCalledTimes(1));
    await untilCheckIsOver();

    noteRefusedLogin('valid', refusal);
    await vi.waitFor(() => expect(requestProfile).toHaveBeenCalledTimes(2));
  });
});

function createRefusal(status: number, data: unknown = {}) {
  const message = `Request failed with status code ${status}`;
  return new RequestFailure(message, 'http://cloud/x', { status, headers: {}, data });
}

/** Logs in, and returns what calls need to know about the login. An empty token stands for a logout. */
function logIn(boundToken: string) {
  dispatch(accountActions.setAccountToken(boundToken));
  const readAccountToken = () => getAccountToken(getState());
  return { boundToken, readAccountToken, show: showAlert, handleLogout };
}

interface CallOptions {
  /** By default, nobody is logged in. */
  token?: string;
  operation?: SpecialOperation;
}

/** Makes a call to the cloud that fails. */
function makeFailingCall(failure: RequestFailure, { token = '', operation }: CallOptions = {}) {
  return callWithErrorPolicy(() => Promise.reject(failure), logIn(token), operation);
}

function confirmAlert() {
  showAlert.mock.calls[0]![0].onPress?.();
}

async function untilCheckIsOver() {
  await new Promise((resolve) => setTimeout(resolve));
}

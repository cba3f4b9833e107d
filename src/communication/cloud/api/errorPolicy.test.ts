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
import type { LoginContext } from './refusedLogin';

/*
 * If a call to the cloud fails, either an alert is shown, and the call resolves to undefined, or the failure is passed
 * on to the caller, who handles it.
 */

const getNetworkState = vi.hoisted(() => vi.fn());
vi.mock('#/platform/network', () => ({ getNetworkState }));
connectionTimeouts.refusedLogin = 0; // the app normally waits for some seconds before it checks a refused token again

const showAlert = vi.fn<(alert: AlertRequest) => void>();
const handleLogout = vi.fn();
/** The request that checks whether a refused token is still valid. */
const requestProfile = vi.spyOn(authService, 'profile');
/** How the app has started to check whether the cloud is down. */
const cloudChecks: ('start' | 'startUnlessRunning')[] = [];
vi.spyOn(cloudHealthCheck, 'start').mockImplementation(() => void cloudChecks.push('start'));
vi.spyOn(cloudHealthCheck, 'startUnlessRunning').mockImplementation(
  () => void cloudChecks.push('startUnlessRunning'),
);

createTestStore([accountSlice]);
beforeEach(() => {
  vi.clearAllMocks();
  cloudChecks.length = 0;
  getNetworkState.mockResolvedValue({ isConnected: true });
  dispatch(accountActions.logout());
});

function createRefusal(status: number, data: unknown = {}): RequestFailure {
  const message = `Request failed with status code ${status}`;
  return new RequestFailure(message, 'http://cloud/x', { status, headers: {}, data });
}

const noAnswer = new RequestFailure('Network Error', 'http://cloud/x');

/** Makes a call to the cloud that fails. Unless a test has logged in, nobody is logged in. */
function makeFailingCall(failure: RequestFailure, operation?: SpecialOperation) {
  return callWithErrorPolicy(() => Promise.reject(failure), currentLogin(), operation);
}

describe('an alert is shown for', () => {
  const general = 'Error occurred please try again!';

  it.each<[string, { status: number; token?: string; operation?: SpecialOperation; alert: AlertRequest }]>([
    [
      'a wrong password',
      {
        status: 401,
        alert: { title: 'Unauthorized', message: 'You have entered an incorrect e-mail or password' },
      },
    ],
    ['an unknown path', { status: 404, token: 'valid', alert: { title: 'Not Found', message: general } }],
    [
      'an invalid registration',
      { status: 400, operation: 'register', alert: { title: 'Bad Request', message: general } },
    ],
  ])('%s', async (_, { status, token = '', operation, alert }) => {
    dispatch(accountActions.setAccountToken(token));

    expect(await makeFailingCall(createRefusal(status), operation)).toBeUndefined();
    expect(showAlert).toHaveBeenCalledExactlyOnceWith(alert);
  });

  it('a refusal for which there are no texts, with a general title', async () => {
    const UNSUPPORTED_MEDIA_TYPE = 415;
    await makeFailingCall(createRefusal(UNSUPPORTED_MEDIA_TYPE));

    expect(showAlert.mock.calls[0]![0].title).toBeTruthy();
  });
});

describe('the caller gets the failure, without an alert, if', () => {
  it.each<[string, { failure: RequestFailure; operation?: SpecialOperation }]>([
    ['the app has sent too many requests', { failure: createRefusal(429) }],
    ['a command was for an unknown device', { failure: createRefusal(404), operation: 'setDeviceState' }],
  ])('%s', async (_, { failure, operation }) => {
    await expect(makeFailingCall(failure, operation)).rejects.toBe(failure);
    expect(showAlert).not.toHaveBeenCalled();
    expect(cloudChecks).toEqual([]);
  });

  it('the address of a registration is already in use, which the response’s body says', async () => {
    const call = makeFailingCall(createRefusal(400, { statusCode: 409 }), 'register');

    await expect(call).rejects.toEqual({ statusCode: 409 });
    expect(showAlert).not.toHaveBeenCalled();
    expect(cloudChecks).toEqual([]);
  });

  it.each([
    ['with a reason', { body: { code: 'incorrect_password' }, result: { code: 'incorrect_password' } }],
    ['without a reason', { body: '', result: {} }],
  ])('a new password is refused %s, which is returned, not thrown', async (_, { body, result }) => {
    dispatch(accountActions.setAccountToken('valid'));
    const call = makeFailingCall(createRefusal(400, body), 'changePassword');

    await expect(call).resolves.toEqual(result);
    expect(showAlert).not.toHaveBeenCalled();
    expect(cloudChecks).toEqual([]);
  });
});

describe('the app checks whether the cloud is down', () => {
  it('after a server error, whose text the caller gets instead of an alert', async () => {
    dispatch(accountActions.setAccountToken('valid'));
    const call = makeFailingCall(createRefusal(503));

    await expect(call).rejects.toBe('Request failed with status code 503');
    expect(showAlert).not.toHaveBeenCalled();
    expect(cloudChecks).toEqual(['start']);
  });

  it('if the cloud gives no answer, unless a check is already running', async () => {
    await expect(makeFailingCall(noAnswer)).rejects.toBe(noAnswer);

    expect(showAlert).not.toHaveBeenCalled();
    expect(cloudChecks).toEqual(['startUnlessRunning']);
  });

  it('only while the phone has a network', async () => {
    getNetworkState.mockResolvedValue({ isConnected: false });
    await makeFailingCall(noAnswer).catch(() => {});

    expect(cloudChecks).toEqual([]);
  });
});

describe('if the cloud refuses the user’s token', () => {
  const refusal = createRefusal(401);

  it('the call is repeated if the token turns out to be valid', async () => {
    dispatch(accountActions.setAccountToken('valid'));
    requestProfile.mockResolvedValue({ isConfirmedEmail: true }); // so the token is valid
    const call = vi.fn(async () => 'done').mockRejectedValueOnce(refusal);

    expect(await callWithErrorPolicy(call, currentLogin())).toBe('done');
    expect(showAlert).not.toHaveBeenCalled();
  });

  // `ApiProvider.test.tsx` shows what the user sees then.
  describe('twice, the alert that asks the user to log in again', () => {
    beforeEach(async () => {
      dispatch(accountActions.setAccountToken('revoked'));
      requestProfile.mockRejectedValue(refusal);
      await makeFailingCall(refusal);
      expect(showAlert).toHaveBeenCalledOnce();
    });

    it('doesn’t end a newer login when it is confirmed', () => {
      dispatch(accountActions.setAccountToken('new'));
      showAlert.mock.calls[0]![0].onPress!();

      expect(handleLogout).not.toHaveBeenCalled();
    });

    it('is shown again after a later login that gets the same token', async () => {
      dispatch(accountActions.logout());
      dispatch(accountActions.setAccountToken('revoked'));
      await makeFailingCall(refusal);

      expect(showAlert).toHaveBeenCalledTimes(2);
    });
  });
});

/** Returns what a call needs to know about the login. */
function currentLogin(): LoginContext {
  const readAccountToken = () => getAccountToken(getState());
  return { boundToken: readAccountToken(), readAccountToken, show: showAlert, handleLogout };
}

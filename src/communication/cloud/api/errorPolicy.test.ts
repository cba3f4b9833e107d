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
/** How the app has started to check whether the cloud is down. Only `start` begins again if a check is already running. */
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

describe('no alert is shown, because the caller handles it, if', () => {
  const tooManyRequests = createRefusal(429);
  const unknownDevice = createRefusal(404);

  it.each<[string, { failure: RequestFailure; operation?: SpecialOperation; outcome: object }]>([
    [
      'the app has sent too many requests',
      { failure: tooManyRequests, outcome: { thrown: tooManyRequests } },
    ],
    [
      'a command was for an unknown device',
      { failure: unknownDevice, operation: 'setDeviceState', outcome: { thrown: unknownDevice } },
    ],
    [
      'the address of a registration is already in use, which only the response’s body says',
      {
        failure: createRefusal(400, { statusCode: 409 }),
        operation: 'register',
        outcome: { thrown: { statusCode: 409 } },
      },
    ],
    [
      'a new password is refused with a reason',
      {
        failure: createRefusal(400, { code: 'incorrect_password' }),
        operation: 'changePassword',
        outcome: { returned: { code: 'incorrect_password' } },
      },
    ],
    [
      'a new password is refused without a reason',
      { failure: createRefusal(400, ''), operation: 'changePassword', outcome: { returned: {} } },
    ],
  ])('%s', async (_, { failure, operation, outcome }) => {
    const call = makeFailingCall(failure, operation);

    expect(
      await call.then(
        (returned) => ({ returned }),
        (thrown) => ({ thrown }),
      ),
    ).toEqual(outcome);
    expect(showAlert).not.toHaveBeenCalled();
    expect(cloudChecks).toEqual([]);
  });
});

describe('the app checks whether the cloud is down, and shows no alert,', () => {
  it('after a server error, whose text the caller gets', async () => {
    await expect(makeFailingCall(createRefusal(503))).rejects.toBe('Request failed with status code 503');

    expect(cloudChecks).toEqual(['start']);
    expect(showAlert).not.toHaveBeenCalled();
  });

  it('if the cloud gives no answer, unless a check is already running', async () => {
    await expect(makeFailingCall(noAnswer)).rejects.toBe(noAnswer);

    expect(cloudChecks).toEqual(['startUnlessRunning']);
    expect(showAlert).not.toHaveBeenCalled();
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

  // `ApiProvider.test.tsx` shows the alert, and what happens when the user confirms it.
  describe('and it is really invalid,', () => {
    beforeEach(() => {
      dispatch(accountActions.setAccountToken('revoked'));
      requestProfile.mockRejectedValue(refusal);
    });

    it('an alert is shown, and the call doesn’t fail, so that the screen shows no error of its own', async () => {
      expect(await makeFailingCall(refusal)).toBeUndefined();
      expect(showAlert).toHaveBeenCalledOnce();
    });

    it('the user stays logged in if they log in again before they confirm the alert', async () => {
      await makeFailingCall(refusal);
      dispatch(accountActions.setAccountToken('new'));

      showAlert.mock.calls[0]![0].onPress!();

      expect(handleLogout).not.toHaveBeenCalled();
    });

    it('there is another alert after a later login that gets the same token', async () => {
      await makeFailingCall(refusal);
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

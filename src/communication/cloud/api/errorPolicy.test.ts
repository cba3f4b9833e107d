/*
 * Runs the error policy around calls that fail in a chosen way, and checks the result, the
 * rejection and the alerts. The login lives in a test store with the account slice, so tests
 * change it by dispatching, while the functions for the alert and the logout are mocks and the
 * profile request is a spy. Each test starts logged out. A test that needs a token has to store it
 * before the call, because the login context is built from the store at that moment.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions, accountSlice, getAccountToken } from '#/core/account/accountSlice';
import { RequestFailure } from '#/core/requests/request';
import { createRefusal } from '#/core/requests/testing/createRefusal';
import { dispatch, getState } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import type { AlertRequest } from '#/ui/alerts/AlertProvider';
import { connectionTimeouts } from '../../connectionTimeouts';
import { authService } from './authService';
import { cloudHealthCheck } from './cloudHealthCheck';
import { callWithErrorPolicy, type SpecialOperation } from './errorPolicy';
import { isRefusedLogin, type LoginContext } from './refusedLogin';

/*
 * If a call to the cloud fails, either an alert is shown, and the call resolves to undefined, or the failure is passed
 * on to the caller, who handles it. `cloudHealthCheck.test.ts` checks which failures make the app probe the cloud.
 */

connectionTimeouts.refusedLogin = 0; // the app normally waits for some seconds before it checks a refused token again

const showAlert = vi.fn<(alert: AlertRequest) => void>();
const handleLogout = vi.fn();
/** The request that checks whether a refused token is still valid. */
const requestProfile = vi.spyOn(authService, 'profile');

createTestStore([accountSlice]);
// Clearing removes the recorded calls but keeps the mocked results, so the groups that need a
// certain answer from the profile request set it themselves.
beforeEach(() => {
  vi.clearAllMocks();
  dispatch(accountActions.logout());
});
afterEach(() => cloudHealthCheck.stop()); // a server error starts it

/** Makes a call to the cloud that fails. Unless a test has logged in, nobody is logged in. */
function makeFailingCall(failure: RequestFailure, operation?: SpecialOperation) {
  // The rejection is the same at every attempt, so a repeated call would fail too.
  return callWithErrorPolicy(() => Promise.reject(failure), currentLogin(), operation);
}

describe('an alert is shown for', () => {
  const message = 'Error occurred please try again!';

  // With no bound token, a 401 skips the recheck of the login and goes straight to the alert.
  it('a wrong password', async () => {
    expect(await makeFailingCall(createRefusal(401))).toBeUndefined();
    expect(showAlert.mock.calls).toEqual([
      [{ title: 'Unauthorized', message: 'You have entered an incorrect e-mail or password' }],
    ]);
  });

  it('an invalid registration', async () => {
    expect(await makeFailingCall(createRefusal(400), 'register')).toBeUndefined();
    expect(showAlert.mock.calls).toEqual([[{ title: 'Bad Request', message }]]);
  });

  it('an unknown path while somebody is logged in', async () => {
    dispatch(accountActions.setAccountToken('valid'));
    expect(await makeFailingCall(createRefusal(404))).toBeUndefined();
    expect(showAlert.mock.calls).toEqual([[{ title: 'Not Found', message }]]);
  });

  it('a refusal for which there are no texts, with a general title', async () => {
    // The policy knows the status 415, but there is no title for it, so the text comes from the
    // default key.
    const UNSUPPORTED_MEDIA_TYPE = 415;
    await makeFailingCall(createRefusal(UNSUPPORTED_MEDIA_TYPE));

    expect(showAlert.mock.calls[0]![0].title).toBeTruthy();
  });
});

describe('no alert is shown, because the caller handles', () => {
  const noAnswer = new RequestFailure('Network Error', 'http://cloud/x');
  const addressInUse = { statusCode: 409 }; // the body counts, even if the response has the status 400

  // Unless a row sets `thrown`, the very same failure object must arrive. 429 is passed on because
  // it isn't among the known statuses, whereas 404 is known and is passed on because of the
  // operation.
  it.each<[string, { failure: RequestFailure; operation?: SpecialOperation; thrown?: unknown }]>([
    ['a request without an answer', { failure: noAnswer }],
    ['too many requests', { failure: createRefusal(429) }],
    ['a command for an unknown device', { failure: createRefusal(404), operation: 'setDeviceState' }],
    [
      'a server error, of which the caller only gets the text',
      { failure: createRefusal(503), thrown: 'Request failed with status code 503' },
    ],
    [
      'a registration with an address that is already in use',
      { failure: createRefusal(400, addressInUse), operation: 'register', thrown: addressInUse },
    ],
  ])('the error after %s', async (_, { failure, operation, thrown = failure }) => {
    await expect(makeFailingCall(failure, operation)).rejects.toBe(thrown);

    expect(showAlert).not.toHaveBeenCalled();
  });

  // The refusal is returned, not thrown, so the password screen can read the reason from the
  // result. An empty body becomes an empty object.
  it.each([
    ['with a reason', { body: { code: 'incorrect_password' }, returned: { code: 'incorrect_password' } }],
    ['without a reason', { body: '', returned: {} }],
  ])('the response to a new password that is refused %s', async (_, { body, returned }) => {
    expect(await makeFailingCall(createRefusal(400, body), 'changePassword')).toEqual(returned);

    expect(showAlert).not.toHaveBeenCalled();
  });
});

describe('if the cloud refuses the user’s token', () => {
  const refusal = createRefusal(401);

  describe('but accepts it at the next request,', () => {
    const call = vi.fn();
    beforeEach(() => {
      dispatch(accountActions.setAccountToken('valid'));
      requestProfile.mockResolvedValue({ isConfirmedEmail: true });
      // The first attempt is refused, and later ones return 'done'. The reset also drops a
      // rejection that is still queued, which clearing the mocks doesn't do.
      call.mockReset().mockResolvedValue('done').mockRejectedValueOnce(refusal);
    });

    it('the call is repeated', async () => {
      expect(await callWithErrorPolicy(call, currentLogin())).toBe('done');
      expect(showAlert).not.toHaveBeenCalled();
    });

    it('a command for a device is not repeated, because it may be outdated by then', async () => {
      // A second attempt would have resolved to 'done', so the rejection shows that there was
      // none.
      await expect(callWithErrorPolicy(call, currentLogin(), 'setDeviceState')).rejects.toBe(refusal);
      expect(showAlert).not.toHaveBeenCalled();
    });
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
      // The alert belongs to the login with 'revoked'. Once the store holds 'new', confirming that
      // alert must not end the new login.
      dispatch(accountActions.setAccountToken('new'));

      showAlert.mock.calls[0]![0].onPress!();

      expect(handleLogout).not.toHaveBeenCalled();
    });

    it('a later login that gets the same token is checked again, with another alert', async () => {
      await makeFailingCall(refusal);
      dispatch(accountActions.logout());
      dispatch(accountActions.setAccountToken('revoked'));
      // A refusal counts for one login, not for the text of the token, so the logout must have
      // ended it.
      expect(isRefusedLogin('revoked')).toBe(false);

      await makeFailingCall(refusal);

      expect(showAlert).toHaveBeenCalledTimes(2);
    });
  });
});

/** Returns what a call needs to know about the login. */
function currentLogin(): LoginContext {
  // Reads the store whenever it is called, while `boundToken` below keeps the value from when the
  // context was built. The policy compares the two to notice a logout or another login in the
  // meantime.
  const readAccountToken = () => getAccountToken(getState());
  return { boundToken: readAccountToken(), readAccountToken, show: showAlert, handleLogout };
}

import { onTestFinished, vi } from 'vitest';
import { fakeCloud } from '#/core/requests/testing/fakeCloud';
import * as locale from '#/i18n/locale';
import { connectFakeCloud } from '../../testing/connectFakeCloud';
import { cloudHealthCheck } from '../cloudHealthCheck';
import { createCloudApi } from '../createCloudApi';

/** A response that suits all kinds of requests. */
const ANY_SUCCESS = { success: true, rooms: [], accountToken: 'new-token', version: '1', content: 'Terms' };

/** Starts a cloud at http://cloud, and a phone on which nobody is logged in. */
export function startPhoneWithCloud(phoneLanguage = 'en') {
  connectFakeCloud();
  fakeCloud.respond.mockResolvedValue({ body: ANY_SUCCESS });
  vi.spyOn(locale, 'getLocale').mockResolvedValue(phoneLanguage);
  vi.spyOn(console, 'log').mockReturnValue();
  onTestFinished(() => cloudHealthCheck.stop());
  let token = '';
  const createApi = () =>
    createCloudApi({
      boundToken: token,
      readAccountToken: () => token,
      show: () => {},
      handleLogout: () => {},
    });
  return {
    /** Logs in a user with this token, in place of the previous user. */
    logIn(newToken: string) {
      token = newToken;
    },
    /** Returns the API that a new connection to a lamp gets, and keeps. */
    connectToLamp: createApi,
    /** Returns the API that a new screen gets. It gets another one at the next login. */
    openScreen: createApi,
    /** The requests that the cloud has received. */
    requests: fakeCloud.requests,
    /** Returns the header with the user's token. Undefined if the last request has none. */
    sentToken: () => fakeCloud.requests.at(-1)!.headers?.Authorization,
  };
}

/** Creates the API of a user who is logged in, and lets the cloud respond with this text to all requests. */
export function startApi({ response, phoneLanguage }: { response: string; phoneLanguage?: string }) {
  const phone = startPhoneWithCloud(phoneLanguage);
  phone.logIn('my-token');
  fakeCloud.respond.mockResolvedValue({ body: response });
  return { api: phone.openScreen(), requests: phone.requests };
}

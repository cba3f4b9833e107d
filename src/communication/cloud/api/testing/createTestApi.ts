import { onTestFinished, vi } from 'vitest';
import * as environment from '#/core/environment';
import * as locale from '#/i18n/locale';
import type { Locale } from '#/i18n/tables';
import { cloudHealthCheck } from '../cloudHealthCheck';
import { type CloudApi, createCloudApi } from '../createCloudApi';

interface Phone {
  /** Returns the token of the user who is logged in. The API keeps the one that it was created with. */
  readAccountToken?(): string;
  language?: Locale;
  showAlert?(): void;
}

/**
 * Creates the API of a phone, with the real requests. `fakeCloud` responds to them if the test file contains this line:
 *
 *     vi.mock('#/platform/http', () => import('#/core/requests/testing/fakeCloud'));
 */
export function createTestApi({
  readAccountToken = () => 'token',
  language = 'en',
  showAlert = () => {},
}: Phone = {}): CloudApi {
  vi.spyOn(environment, 'getApiEndpoint').mockResolvedValue('http://cloud');
  vi.spyOn(locale, 'getLocale').mockResolvedValue(language);
  onTestFinished(() => cloudHealthCheck.stop()); // a request that fails starts it
  return createCloudApi({
    boundToken: readAccountToken(),
    readAccountToken,
    show: showAlert,
    handleLogout: () => {},
  });
}

import { vi } from 'vitest';
import * as environment from '#/core/environment';
import { fakeCloud, sendHttp } from '#/core/requests/testing/fakeCloud';
import * as http from '#/platform/http';

/** Sends the app's requests to `fakeCloud`, which has the address http://cloud. Forgets earlier requests. */
export function connectFakeCloud(): void {
  fakeCloud.reset();
  vi.spyOn(environment, 'getApiEndpoint').mockResolvedValue('http://cloud');
  vi.spyOn(http, 'sendHttp').mockImplementation(sendHttp);
}

import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { cloudTime, homeClockSlice, restoreHomeClock } from '#/core/cloudTime';
import * as environment from '#/core/environment';
import { type FakeResponse, fakeCloud } from '#/core/requests/testing/fakeCloud';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { requestFromCloud } from './requestFromCloud';

vi.mock('#/platform/http', () => import('#/core/requests/testing/fakeCloud'));
vi.spyOn(environment, 'getApiEndpoint').mockResolvedValue('http://cloud');

const HOUR_MS = 3_600_000;

/** The clock that all phones of the home share. It is set by the `Date` header of the cloud's responses. */
describe('the cloud time', () => {
  beforeEach(() => {
    vi.useFakeTimers({ toFake: ['Date'], now: Date.UTC(2026, 0, 1) }); // stops the clock
    createTestStore([homeClockSlice]);
    restoreHomeClock({ ahead: 0, heardAt: 0 });
  });
  afterEach(() => void vi.useRealTimers());

  it.each<[string, FakeResponse]>([
    ['the cloud', { body: '{"rooms":[]}' }],
    ['a cloud with an empty answer', { body: '' }],
  ])('is taken from the response of %s', async (_, response) => {
    await requestWithResponse(response, { hoursAhead: 2 });
    expect(getHoursAhead()).toBe(2);
  });

  it.each<[string, FakeResponse]>([
    ['the page of a hotel’s Wi-Fi', { body: '<html>Welcome!</html>' }],
    ['a gateway that can’t reach the cloud', { status: 502, body: '{}' }],
    ['an error that only the body mentions', { status: 200, body: '{"statusCode":503}' }],
    ['a cached response', { body: '{"rooms":[]}', headers: { age: '7200' } }],
  ])('is not taken from %s', async (_, response) => {
    await requestWithResponse(response, { hoursAhead: 2 });
    expect(getHoursAhead()).toBe(0);
  });
});

async function requestWithResponse(response: FakeResponse, { hoursAhead }: { hoursAhead: number }) {
  const date = new Date(Date.now() + hoursAhead * HOUR_MS).toUTCString();
  fakeCloud.respond.mockResolvedValue({ ...response, headers: { ...response.headers, date } });
  await requestFromCloud('token', 'GET', '/settings').catch(() => {}); // it rejects if the cloud hasn't answered
}

/** Returns by how many hours the cloud time is ahead of the phone's clock. */
function getHoursAhead() {
  return (cloudTime() - Date.now()) / HOUR_MS;
}

import { describe, expect, it } from 'vitest';
import { startApi } from './testing/startCloudApi';

it('the terms of use are requested in the phone’s language', async () => {
  const { api, requests } = startApi({
    phoneLanguage: 'de',
    response: '{"version":"2020-08-25","content":"Seid nett."}',
  });

  await api.getTermsOfUse();

  expect(requests).toMatchObject([
    { url: 'http://cloud/legal/termsOfUse?locale=de', headers: { 'Accept-Language': 'de' } },
  ]);
});

describe('the code of an air filter, which the user scans', () => {
  it.each([
    ['F100-1', 'http://cloud/c/F100-1'],
    ['../auth/profile?x#y', 'http://cloud/c/..%2Fauth%2Fprofile%3Fx%23y'],
    ['%2e%2e', 'http://cloud/c/%252e%252e'],
  ])('can’t lead to another address: %j', async (code, url) => {
    const { api, requests } = startApi({ response: '{"success":true}' });

    expect(await api.checkFilterCode(code)).toMatchObject({ success: true });

    expect(requests).toMatchObject([{ url }]);
  });

  // Even when they are encoded, these codes would change the path of the address.
  it.each(['', '.', '..'])('counts as wrong, without a request, if it is %j', async (code) => {
    const { api, requests } = startApi({ response: '{"success":true}' });

    expect(await api.checkFilterCode(code)).toEqual({ success: false });

    expect(requests).toEqual([]);
  });
});

describe.each(['OK', '', 'null'])('if the cloud only responds with "%s"', (response) => {
  it('a new password counts as accepted', async () => {
    const { api } = startApi({ response });

    expect(await api.profileChangePassword('old', 'new')).toEqual({ success: true });
  });

  it('the user gets the name that they have entered', async () => {
    const { api } = startApi({ response });

    expect(await api.profileEdit({ firstName: 'Kim' })).toEqual({ firstName: 'Kim' });
  });
});

it('a device’s refusal is returned, not thrown', async () => {
  const { api } = startApi({ response: '{"type":"error","error":"No routine slots left"}' });

  expect(await api.sendCommand('lamp', {})).toMatchObject({ type: 'error' });
  expect(await api.setDeviceState('lamp', { payload: {} })).toMatchObject({ type: 'error' });
});

it('missing values in a weather forecast, which are null, are left out', async () => {
  const { api } = startApi({
    response: '{"data":{"instant":{"details":{"air_temperature":7,"temp_max":null}},"next_1_hours":null}}',
  });

  const { data } = await api.getWeatherCondition('52.52', '13.41');

  expect(data).toEqual({ instant: { details: { air_temperature: 7 } } });
});

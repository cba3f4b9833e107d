import { describe, expect, it } from 'vitest';
import { everyChange, everyRequest, sendAll } from './testing/everyRequest';
import { startApi } from './testing/startCloudApi';

// The app mustn't take any response for a success. For example, in a hotel's Wi-Fi, a web page may come in place of the
// cloud's response. In these tests, the cloud gives the same response to all kinds of requests.

it.each([
  ['a web page', '<h1>Welcome to our hotel</h1>'],
  ['an error', '{"statusCode":503,"message":"Back soon"}'],
])('no request succeeds if the response is %s', async (_, response) => {
  const { api } = startApi({ response });

  const { succeeded } = await sendAll(everyRequest, api);

  expect(succeeded).toEqual([]);
});

describe('a request that changes something, such as a device’s name,', () => {
  it.each(['{"error":"Too busy"}', '{"success":false}', 'false'])(
    'fails if the cloud responds with %s',
    async (response) => {
      const { api } = startApi({ response });

      const { succeeded } = await sendAll(everyChange, api);

      expect(succeeded).toEqual([]);
    },
  );

  it.each(['OK', '', 'null'])('succeeds if the cloud only responds with "%s"', async (response) => {
    const { api } = startApi({ response });

    const { failed } = await sendAll(everyChange, api);

    expect(failed).toEqual([]);
  });
});

it('the deletion of an account fails if the response is a list', async () => {
  const { api } = startApi({ response: '[]' });

  await expect(api.profileDelete()).rejects.toThrow('The cloud did not delete the account');
});

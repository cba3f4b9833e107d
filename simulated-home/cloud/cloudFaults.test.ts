/*
 * Checks how the simulated cloud behaves with faults: refused requests, a freeze, outdated
 * answers, repeated or echoed changes, and a channel that goes dead. Each test gets a new cloud,
 * so a fault can't leak into the next test. Faults are added through home.cloud.faults, except for
 * the dead channel, which loseChannel makes. Changes travel from phone.publish through the cloud
 * to the received list of a phone, and the tests poll that list because delivery takes time.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { loseChannel } from './loseChannel.ts';
import {
  type CloudForPhones,
  type ConnectedPhone,
  startCloudForPhones,
} from './testing/startCloudForPhones.ts';

// Real clouds and networks have faults that apps must cope with. The simulated cloud has them on request.

const attic = { rooms: [{ id: 'attic', name: 'Attic' }] };
const cellar = { rooms: [{ id: 'cellar', name: 'Cellar' }] };

let home: CloudForPhones;
beforeEach(async () => {
  home = await startCloudForPhones();
});
afterEach(() => home.close());

it('the cloud can refuse requests, as often as a test asks for it', async () => {
  // The pattern ends in a wildcard, so it covers /healthz. The first call uses up the one time,
  // and the second gets the normal answer.
  home.cloud.faults.add({ what: 'GET /health*', status: 503, body: { message: 'busy' }, times: 1 });

  expect(await home.call('GET /healthz')).toEqual({ status: 503, body: { message: 'busy' } });
  expect(await home.call('GET /healthz')).toMatchObject({ status: 200 });
});

it('the cloud can freeze, and answers again once it has thawed', async () => {
  home.cloud.faults.freeze();
  // A frozen cloud sends no answer at all, so the request needs its own limit. Without the signal
  // the test would hang here instead of seeing an error after 150 ms.
  const request = fetch(`${home.cloud.url}/healthz`, { signal: AbortSignal.timeout(150) });
  await expect(request).rejects.toThrow(/timeout/);

  home.cloud.faults.thaw();

  expect(await home.call('GET /healthz')).toMatchObject({ status: 200 });
});

it('the cloud can answer once with outdated settings', async () => {
  await home.call('POST /settings', attic);
  await sleep(200);
  const timeOfAttic = performance.now(); // clearly between both changes
  await sleep(200);
  await home.call('POST /settings', cellar);

  // The age is counted back from now. If Attic is saved at 0 ms, the mark lies near 200 and Cellar
  // follows near 400; at 410 the age is 210, which points back to the mark, when Attic was
  // current.
  home.cloud.faults.add({ what: 'GET /settings', behind: performance.now() - timeOfAttic, times: 1 });

  expect(await home.readSettings()).toMatchObject(attic);
  expect(await home.readSettings()).toMatchObject(cellar);
});

describe('the channel between a phone and the cloud', () => {
  let phone: ConnectedPhone;
  let otherPhone: ConnectedPhone;
  beforeEach(async () => {
    phone = await home.connectPhone();
    otherPhone = await home.connectPhone();
  });

  it('can deliver each change twice', async () => {
    const MS_UNTIL_REPETITION = 200;
    // No number of times is given, so the fault isn't limited to one change.
    home.cloud.faults.add({ what: 'publish*', again: MS_UNTIL_REPETITION });

    phone.publish('publishSettings', attic);

    await expect
      .poll(() => otherPhone.received)
      .toEqual([
        ['syncSettings', attic],
        ['syncSettings', attic],
      ]);
  });

  it('can return a change to the phone that published it', async () => {
    home.cloud.faults.add({ what: 'publishSettings', echo: true });

    phone.publish('publishSettings', attic);

    await expect.poll(() => phone.received).toEqual([['syncSettings', attic]]);
  });

  describe('that is lost without notice', () => {
    let closeChannel: () => void;
    beforeEach(() => {
      // Socket.IO uses the same id at both ends of a connection, so the phone's id finds the
      // cloud's end. The phone has to be connected already, or it would have no id.
      const endInCloud = home.cloud.io.sockets.sockets.get(phone.socket.id!)!;
      closeChannel = loseChannel(endInCloud);
    });

    it('delivers nothing in either direction, but still counts as connected', async () => {
      phone.publish('publishSettings', cellar); // is lost
      otherPhone.publish('publishSettings', attic);
      await expect.poll(home.readSettings).toMatchObject(attic);
      home.device('Kitchen lamp').change({ status: 'on' }); // an event for all phones
      // This exact list also proves that Cellar was lost, since otherwise a syncSettings event
      // would have come here too. Waiting for it gives the event time to reach the first phone, so
      // that its empty list means something.
      await expect.poll(() => otherPhone.received).toEqual([['deviceState', expect.anything()]]);

      expect(phone.received).toEqual([]);
      expect(phone.socket.connected).toBe(true);
    });

    it('counts as disconnected once it is closed, and still delivers nothing', async () => {
      otherPhone.publish('publishSettings', attic); // is lost on its way to the phone
      await expect.poll(home.readSettings).toMatchObject(attic);

      closeChannel();

      await expect.poll(() => phone.socket.connected).toBe(false);
      expect(phone.received).toEqual([]);
    });
  });
});

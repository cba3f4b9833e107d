import { afterEach, beforeEach, expect, it } from 'vitest';
import { openTestHome, type TestDevice, type TestHome } from '#/control/testing/openTestHome';
import { addLamp, stateRequestsTo, warmWhite } from '../testing/playingHome';
import { playOnGroup } from './testing/playOnGroup';

// The user plays an effect on two lamps. The phone reaches one of them only through the cloud, so the cloud should start
// both. The app already shows the effect, so it has to fetch the actual state of lamps that don't start.

let home: TestHome;
let distantLamp: TestDevice;
let localLamp: TestDevice;

beforeEach(() => {
  home = openTestHome();
  distantLamp = addLamp(home, 'distant lamp', { cloudDeviceId: 'cloud id of distant lamp' });
  home.connect(distantLamp, { type: 'cloud' });
  localLamp = addLamp(home, 'local lamp', { cloudDeviceId: 'cloud id of local lamp' });
});
afterEach(() => home.close());

async function failToSend(): Promise<never> {
  throw new Error('Network Error');
}

it('the phone starts the local lamp if the request to the cloud fails', async () => {
  const result = await playOnGroup(home, [distantLamp, localLamp], warmWhite, failToSend);
  expect(result).toEqual({ acceptedBy: ['local lamp'] });
});

it('only the distant lamp’s state is fetched if the request to the cloud fails', async () => {
  await playOnGroup(home, [distantLamp, localLamp], warmWhite, failToSend);

  expect(stateRequestsTo(distantLamp)).toHaveLength(1);
  expect(stateRequestsTo(localLamp)).toEqual([]);
});

it('only the distant lamp’s state is fetched if the cloud can’t reach that lamp', async () => {
  const response = {
    firstCommandResponse: [
      { deviceId: 'cloud id of distant lamp', msg: 'device is probably offline', connected: false },
      { deviceId: 'cloud id of local lamp', type: 'success' },
    ],
  };

  const result = await playOnGroup(home, [distantLamp, localLamp], warmWhite, async () => response);

  expect(result).toEqual({ acceptedBy: ['local lamp'] });
  expect(stateRequestsTo(distantLamp)).toHaveLength(1);
  expect(stateRequestsTo(localLamp)).toEqual([]);
});

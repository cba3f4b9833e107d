import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import {
  cloud,
  home,
  noLinkChecks,
  type Phone,
  startHome,
  startPhoneWithDevices,
} from './testing/phonesAtHome';

/*
 * At home, a lamp of the first generation opens a link to the app. The link can freeze: it stays open, but nothing arrives
 * any more. The app then uses the cloud, and calls the lamp until it opens a new link.
 */

let app: Phone;
let lamp: SimulatedDevice;

beforeEach(startHome);
beforeEach(async () => {
  app = await startPhoneWithDevices({
    ...noLinkChecks,
    call: 50, // between two calls to a lamp
  });
  lamp = home.device('Kitchen lamp');
  lamp.change({ status: 'off', brightness: { percentage: 100 } });
  await app.untilRoute(lamp, 'local');

  // The app doesn't check a link that has sent something within the last second.
  await vi.waitFor(() => expect(app.connectionOf(lamp.deviceId)?.client?.isSilent).toBe(true));
  lamp.atHome.faults.freeze();
});

it('the app notices a frozen link when only the cloud reports that the lamp was turned on', async () => {
  cloud.devices.emit('state', lamp, { status: 'on' });

  await app.untilRoute(lamp, 'cloud');
});

describe('once the app has noticed a frozen link,', () => {
  beforeEach(async () => {
    lamp.journal.clear(); // By now, the calls of the app's start are over.
    void app.connectionOf(lamp.deviceId)!.client!.ping(); // never answered
    await app.untilRoute(lamp, 'cloud');
  });

  it('the lamp can be dimmed through the cloud', async () => {
    await app.send(lamp, { brightness: { percentage: 30 } });

    expect(lamp.state.brightness).toEqual({ percentage: 30 });
    expect(getRouteOfDimming()).toBe('cloud');
  });

  it('the app uses the link again as soon as it works', async () => {
    lamp.atHome.faults.thaw();
    await app.untilRoute(lamp, 'local');

    await app.send(lamp, { brightness: { percentage: 30 } });

    await vi.waitFor(() => expect(lamp.state.brightness).toEqual({ percentage: 30 }));
    expect(getRouteOfDimming()).toBe('tcp');
  });

  it('the app calls the lamp at least 15 times, because broadcasts can get lost', async () => {
    const getCalls = () =>
      lamp.journal.list('PMR-SYN').filter(({ body }) => `${body}`.includes(lamp.deviceId));

    await vi.waitFor(() => expect(getCalls().length).toBeGreaterThanOrEqual(15));
  });

  /** Returns how the latest command to dim the lamp has arrived: over its link at home ("tcp"), or through the cloud. */
  function getRouteOfDimming(): string | undefined {
    const commands = lamp.journal.list('request').filter(({ body }) => 'brightness' in (body as object));
    return commands.at(-1)?.via;
  }
});

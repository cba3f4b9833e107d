import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import { type AppAtHome, startAppAtHome } from './testing/startAppAtHome';

/*
 * At home, lamps of the first generation open a link to the app. If the link stops working without being closed, the app
 * uses the cloud, and calls the lamp with broadcasts until it opens a new link.
 */

let home: TestHome;
let app: AppAtHome;
let lamp: SimulatedDevice;

beforeAll(async () => {
  home = await startTestHome();
  app = await startAppAtHome(home, { times: { linkCheck: 600_000 } }); // so long that no regular check of links runs
  lamp = home.device('Kitchen lamp');
});
afterAll(async () => {
  await app.close();
  await home.close();
});

afterEach(() => lamp.atHome.faults.thaw());

describe('after the app has noticed that the link to a lamp is frozen,', () => {
  beforeEach(async () => {
    await app.untilRoute(lamp, 'local');
    lamp.change({ status: 'off' });
    await untilLinkIsSilent();
    lamp.journal.clear();

    lamp.atHome.faults.freeze();
    await letAppNoticeByTurningLampOn();
  });

  it('commands reach the lamp through the cloud', async () => {
    expect(lamp.state.status).toBe('on');

    await app.send(lamp, { status: 'off' });

    expect(lamp.state.status).toBe('off');
  });

  it('commands use the link again once it works', async () => {
    lamp.atHome.faults.thaw();
    await app.untilRoute(lamp, 'local');

    await app.send(lamp, { status: 'off' });

    await vi.waitFor(() => expect(lamp.state.status).toBe('off'));
    expect(lamp.journal.list('request').at(-1)?.via).toBe('tcp');
  });

  it('the app calls the lamp at least 15 times, as broadcasts can get lost', async () => {
    const CALL = 'PMR-SYN'; // how these broadcasts begin
    const getCalls = () => lamp.journal.list(CALL).filter(({ body }) => String(body).includes(lamp.deviceId));

    await vi.waitFor(() => expect(getCalls().length).toBeGreaterThanOrEqual(15));
  });
});

/** The cloud reports this change, but the frozen link doesn't. So the app starts to use the cloud. */
async function letAppNoticeByTurningLampOn(): Promise<void> {
  lamp.change({ status: 'on' });
  await app.untilRoute(lamp, 'cloud');
}

/** Waits until the link has sent nothing for a second. Until then, the app trusts the link without a check. */
const untilLinkIsSilent = () =>
  vi.waitFor(() => expect(app.connectionOf(lamp.deviceId)?.client?.isSilent).toBe(true));

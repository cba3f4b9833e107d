import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { LampSetup } from './testing/LampSetup';

// A new lamp first joins the Wi-Fi. Then it needs nine seconds to start the server that receives its commands.
describe('a new lamp that announces itself', () => {
  let setup: LampSetup;

  beforeEach(async () => {
    setup = new LampSetup();
    await setup.start(); // the lamp is now joining the Wi-Fi
  });
  afterEach(() => setup.stop());

  it('is not connected before it has joined the Wi-Fi', async () => {
    await setup.lampAnnouncesItself();

    expect(setup.connection()).toBe('none');
  });

  it('is connected nine seconds after it has joined the Wi-Fi', async () => {
    setup.lampHasJoinedWifi();

    await vi.advanceTimersByTimeAsync(8_999);
    await setup.lampAnnouncesItself();
    expect(setup.connection()).toBe('none');

    await vi.advanceTimersByTimeAsync(1);
    await setup.lampAnnouncesItself();
    expect(setup.connection()).toBe('local connected');
  });

  it('is connected at once if the phone has joined the lamp’s own Wi-Fi instead', async () => {
    setup.phoneJoinsWifiOfLamp();
    await setup.lampAnnouncesItself();

    expect(setup.connection()).toBe('local connected');
  });

  it('is not connected at once if only an earlier setup used the lamp’s own Wi-Fi', async () => {
    setup.phoneJoinsWifiOfLamp();
    setup.startAgain();

    setup.lampHasJoinedWifi();
    await setup.lampAnnouncesItself();

    expect(setup.connection()).toBe('none');
  });

  it('is not connected if the user starts the setup again while the app checks the announcement', async () => {
    setup.phoneJoinsWifiOfLamp();
    await setup.lampAnnouncesItself({ checkTakes: 1_000 });

    setup.startAgain();
    await vi.advanceTimersByTimeAsync(10_000);

    expect(setup.connection()).toBe('none');
  });
});

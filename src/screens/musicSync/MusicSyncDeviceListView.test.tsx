/*
 * Tests the list of synced devices on its own, outside the Music Sync screen. Each test opens it
 * with one lamp in a given state, presses the switch of that lamp, and compares everything that
 * was sent with the one message expected.
 */
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import { openTestControls } from '#/control/testing/openTestControls';
import { button, showScreens } from '#/control/testing/showScreens';
import { MusicSyncDeviceListView } from './MusicSyncDeviceListView';

/** Opens the list of devices that follow the music. Each has a switch. */
async function openListWithLamp(state: DeviceState) {
  const home = openTestControls();
  home.addDevice('lamp', state, { firmwareVersion: 'V1.1.1.310' }); // older ones lack Music Sync
  await showScreens(home, { List: MusicSyncDeviceListView });
  // The rows are inside a dropdown, so its header is pressed before a test looks for a switch.
  await button('Synced devices').click();
  return home;
}

/**
 * A locator searches the page anew at each use, so it can be created before any screen is shown.
 */
const lampSwitch = page.getByRole('switch', { name: 'lamp' });

it('a lamp that the user removes keeps its port and channel', async () => {
  const home = await openListWithLamp({ external: { mode: 'EXT_E131', port: 80, channel: 2 } });

  await lampSwitch.click();

  expect(home.takeSent()).toEqual([{ to: 'lamp', external: { mode: 'EXT_OFF', port: 80, channel: 2 } }]);
});

it('a lamp without music settings is added in the default mode, UDP', async () => {
  const home = await openListWithLamp({});

  await lampSwitch.click();

  expect(home.takeSent()).toEqual([{ to: 'lamp', external: { mode: 'EXT_UDP' } }]);
});

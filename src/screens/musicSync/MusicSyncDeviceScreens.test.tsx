import { beforeEach, describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/TestScreens';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { expectRequests, takeRequests } from '../testing/requests';
import { MusicSyncDeviceAdvanceSettingsShortcutScreen } from './MusicSyncDeviceScreens';

const SETTINGS = ModalRoute.MUSIC_SYNC_DEVICE_ADVANCED_SETTINGS_SHORTCUT;
const port = page.getByLabelText('Port', { exact: true });
const channel = page.getByLabelText('Channel', { exact: true });

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});

describe('the music settings of a lamp that uses UDP', () => {
  beforeEach(async () => {
    home.addDevice('lamp', { external: { mode: 'EXT_UDP', port: 65501, channel: 1 } });
    await openSettings();
  });

  it('show the port, but not the channel, which is only used by E1.31', async () => {
    await expect.element(port).toHaveValue('65501');
    await expect.element(channel).not.toBeInTheDocument();
  });

  it('keep the port and the channel when the method changes', async () => {
    await changeMethod('UDP', 'E1.31');

    await expectRequests(home, [{ to: 'lamp', external: { mode: 'EXT_E131', port: 65501, channel: 1 } }]);
  });

  it('offer the channel as soon as the lamp uses E1.31', async () => {
    home.report('lamp', { external: { mode: 'EXT_E131', port: 65501, channel: 1 } });

    await userEvent.fill(channel, '2');
    await userEvent.keyboard('{Enter}');

    await expectRequests(home, [{ to: 'lamp', external: { mode: 'EXT_E131', port: 65501, channel: 2 } }]);
  });

  it('send only valid ports', async () => {
    for (const text of ['0', '65536', '', '80.5', 'x', '5000']) {
      await userEvent.fill(port, text);
      await userEvent.keyboard('{Enter}');
    }

    await expectRequests(home, [{ to: 'lamp', external: { mode: 'EXT_UDP', port: 5000, channel: 1 } }]);
  });
});

describe('the music settings of a lamp', () => {
  it('can’t be changed before the lamp has reported them', async () => {
    home.addDevice('lamp', {});
    await openSettings();
    await expect.element(port).toHaveAttribute('readonly');

    await changeMethod('Off', 'UDP');

    expect(takeRequests(home)).toEqual([]);
  });

  it('can be changed even if the app doesn’t know the current method, which it shows as "Off"', async () => {
    home.addDevice('lamp', { external: { mode: 'EXT_LATER', port: 5000, channel: 1 } });
    await openSettings();
    await expect.element(port).toHaveAttribute('readonly');

    await changeMethod('Off', 'UDP');

    expect(takeRequests(home)).toEqual([
      { to: 'lamp', external: { mode: 'EXT_UDP', port: 5000, channel: 1 } },
    ]);
  });
});

async function openSettings() {
  home.show(
    <TestScreens screens={{ Home: () => null, [SETTINGS]: MusicSyncDeviceAdvanceSettingsShortcutScreen }} />,
  );
  await expect.poll(() => navigationRef.isReady()).toBe(true);
  navigate(SETTINGS, { device: home.store.getState().devices.lamp! });
}

async function changeMethod(from: string, to: string) {
  const currentMethod = page.getByRole('button', { name: from, exact: true }).first();
  await userEvent.click(currentMethod); // opens the list of methods below it
  const methodInList = page.getByRole('button', { name: to, exact: true }).last();
  await userEvent.click(methodInList);
}

/*
 * Tests the music settings of a single lamp through the controls that a user sees. Each group
 * opens the screen for a lamp with a certain reported state: one that uses UDP, one that has
 * reported nothing, and one with an unknown method. The tests then check what the fields show, or
 * which messages go to the lamp. The lamp's state can also change while the screen is open,
 * through a report.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { type Locator, page, userEvent } from 'vitest/browser';
import { openTestControls, type TestControls } from '#/control/testing/openTestControls';
import { showScreens } from '#/control/testing/showScreens';
import { ModalRoute } from '#/core/navigation/routes';
import { untilIdle } from '#/core/testing/untilIdle';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { button } from '#/ui/testing/button';
import { MusicSyncDeviceAdvanceSettingsShortcutScreen } from './MusicSyncDeviceScreens';

// Lamps can receive colours that follow music. In the music settings of a lamp, users choose the method: UDP, which needs a
// port, E1.31, which needs a port and a channel, or "Off".

/** Shows the current method, and opens the list of all methods. */
const method = page.getByRole('button', { name: /^(UDP|E1\.31|Off)$/ }).first();
/**
 * The exact match keeps out elements whose label merely contains this word.
 */
const port = page.getByLabelText('Port', { exact: true });
const channel = page.getByLabelText('Channel', { exact: true });

let home: TestControls;
// This hook runs before those of the groups below, so the controls exist when a group adds its
// lamp, and no sent messages are left from an earlier test.
beforeEach(() => {
  home = openTestControls();
});

describe('the music settings of a lamp that uses UDP', () => {
  beforeEach(async () => {
    // The lamp has a channel although UDP doesn't use one. This lets the tests notice if a change
    // of method or port loses it.
    await openSettings(home.addDevice('lamp', { external: { mode: 'EXT_UDP', port: 65501, channel: 1 } }));
  });

  it('show the method and the port, but no channel', async () => {
    await expect.element(method).toHaveAccessibleName('UDP');
    await expect.element(port).toHaveValue('65501');
    // The lamp has reported channel 1, so the field is absent because of the method and not for
    // lack of a value.
    await expect.element(channel).not.toBeInTheDocument();
  });

  it('keep the port and the channel when the user selects E1.31', async () => {
    await selectMethod('E1.31');

    expect(home.takeSent()).toEqual([
      { to: 'lamp', external: { mode: 'EXT_E131', port: 65501, channel: 1 } },
    ]);
  });

  it('offer the channel as soon as the lamp uses E1.31', async () => {
    // The method changes through the lamp and not through the user, so the only message expected
    // below is the one for the channel.
    home.report('lamp', { external: { mode: 'EXT_E131', port: 65501, channel: 1 } });

    await enter(channel, '2');

    expect(home.takeSent()).toEqual([
      { to: 'lamp', external: { mode: 'EXT_E131', port: 65501, channel: 2 } },
    ]);
  });

  it('ignore ports that aren’t whole numbers from 1 to 65535', async () => {
    // 0 and 65536 are the nearest values outside the range, 80.5 is a number but not a whole one,
    // and the other two aren't numbers.
    for (const invalidPort of ['0', '65536', '', '80.5', 'x']) await enter(port, invalidPort);
    // A valid port at the end proves that the field still sends. The single message below then
    // shows that none of the five earlier entries was sent.
    await enter(port, '5000');

    expect(home.takeSent()).toEqual([{ to: 'lamp', external: { mode: 'EXT_UDP', port: 5000, channel: 1 } }]);
  });
});

it('the music settings can’t be changed before the lamp has reported them', async () => {
  await openSettings(home.addDevice('lamp', {}));
  await expect.element(method).toHaveAccessibleName('Off');
  await expect.element(port).toHaveAttribute('readonly');

  await selectMethod('UDP');

  await untilIdle(); // a message would be sent by then
  expect(home.takeSent()).toEqual([]);
});

describe('the music settings of a lamp whose method is too new for the app', () => {
  beforeEach(async () => {
    // EXT_LATER is a mode that the app doesn't know. Unlike the lamp above, this one has reported
    // its settings, so there is a port and a channel to keep.
    await openSettings(home.addDevice('lamp', { external: { mode: 'EXT_LATER', port: 5000, channel: 1 } }));
  });

  it('show the method "Off", for which the port can’t be changed', async () => {
    await expect.element(method).toHaveAccessibleName('Off');
    await expect.element(port).toHaveAttribute('readonly');
  });

  it('let the user select another method', async () => {
    await selectMethod('UDP');

    // The port and channel that came with the unknown mode are sent back unchanged.
    expect(home.takeSent()).toEqual([{ to: 'lamp', external: { mode: 'EXT_UDP', port: 5000, channel: 1 } }]);
  });
});

function openSettings(device: DeviceRecord) {
  const route = ModalRoute.MUSIC_SYNC_DEVICE_ADVANCED_SETTINGS_SHORTCUT;
  return showScreens(
    home,
    { [route]: <MusicSyncDeviceAdvanceSettingsShortcutScreen /> },
    { params: { device } },
  );
}

/** Opens the list of methods, which is above the screen, and selects one. */
async function selectMethod(name: string) {
  // The button carries the name of the current method, so the locator finds it whichever of the
  // three is selected.
  await userEvent.click(method);
  await button(name).click();
}

async function enter(field: Locator, text: string) {
  // Filling replaces the former text, so the entries of a loop don't add up. Enter then goes to
  // the field, which has the focus.
  await userEvent.fill(field, text);
  await userEvent.keyboard('{Enter}');
}

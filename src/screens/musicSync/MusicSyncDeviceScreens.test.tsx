import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/TestScreens';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { MusicSyncDeviceAdvanceSettingsShortcutScreen } from './MusicSyncDeviceScreens';

vi.mock('#/communication/cloud/socket/socket');

const route = ModalRoute.MUSIC_SYNC_DEVICE_ADVANCED_SETTINGS_SHORTCUT;

/** Opens the settings of a lamp that has reported this configuration. */
async function open(external?: object, themeId?: string) {
  const home = openTestControls();
  home.addDevice('lamp', external ? { external } : {}, { name: 'Sofa lamp' });
  home.show(
    <TestScreens screens={{ Below: () => null, [route]: MusicSyncDeviceAdvanceSettingsShortcutScreen }} />,
    themeId,
  );
  await expect.poll(() => navigationRef.isReady()).toBe(true);
  navigate(route, { device: home.store.getState().devices.lamp! });
  return { ...home, takeExternal: () => home.takeSent().map(([, message]) => message.external) };
}
const field = (name: string) => page.getByLabelText(name, { exact: true });

async function choose(from: string, to: string) {
  await userEvent.click(page.getByRole('button', { name: from, exact: true }).first());
  await userEvent.click(page.getByRole('button', { name: to, exact: true }).last());
}

test('changing the method keeps the port and channel, and shows the fields of the new one', async () => {
  const external = { mode: 'EXT_UDP', port: 65501, channel: 1 };
  const { takeExternal, report } = await open(external);
  await expect.element(field('Port')).toHaveValue('65501');
  await expect.element(field('Channel')).not.toBeInTheDocument();
  await choose('UDP', 'E1.31');
  await expect.poll(takeExternal).toEqual([{ ...external, mode: 'EXT_E131' }]);
  report('lamp', { external: { ...external, mode: 'EXT_E131' } });
  await userEvent.fill(field('Channel'), '2');
  await userEvent.keyboard('{Enter}');
  await expect.poll(takeExternal).toEqual([{ mode: 'EXT_E131', port: 65501, channel: 2 }]);
});

test('invalid ports are not sent', async () => {
  const { takeExternal } = await open({ mode: 'EXT_UDP', port: 65501, channel: 1 });
  for (const port of ['0', '65536', '', '80.5', 'x', '5000']) {
    await userEvent.fill(field('Port'), port);
    await userEvent.keyboard('{Enter}');
  }
  await expect.poll(takeExternal).toEqual([{ mode: 'EXT_UDP', port: 5000, channel: 1 }]);
});

test('sends nothing to a lamp that has not reported its method', async () => {
  const { takeExternal } = await open();
  await expect.element(field('Port')).toHaveAttribute('readonly');
  await choose('Off', 'UDP');
  expect(takeExternal()).toEqual([]);
});

test('the method of a lamp can be changed even if the current one is unknown to the app', async () => {
  const { takeExternal } = await open({ mode: 'EXT_LATER', port: 5000, channel: 1 });
  await expect.element(field('Port')).toHaveAttribute('readonly');
  await choose('Off', 'UDP');
  expect(takeExternal()).toEqual([{ mode: 'EXT_UDP', port: 5000, channel: 1 }]);
});

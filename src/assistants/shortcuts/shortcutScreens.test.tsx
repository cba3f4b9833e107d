import { beforeEach, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/TestScreens';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute, SettingRoute } from '#/core/navigation/routes';
import { dispatch } from '#/core/store/storeAccess';
import { deviceActions } from '#/devices/devicesSlice';
import type { SavedShortcut, ShortcutRecord } from '#/platform/voiceShortcuts';
import { AddSiriShortcutScreen } from './AddSiriShortcutScreen';
import { SiriSelectDevicesScreen } from './SiriSelectDevicesScreen';
import { SiriShortcutsScreen } from './SiriShortcutsScreen';

/** The phone's voice assistant. */
const service = vi.hoisted(() => ({
  saved: [] as SavedShortcut[],
  getSavedShortcuts: vi.fn(async () => [...service.saved]),
  donate: vi.fn(),
  suggest: vi.fn(),
  /** Simulates a user who saves the shown shortcut under its own title. */
  present: vi.fn((options: ShortcutRecord, onClose: () => void) => {
    const identifier = options.persistentIdentifier;
    service.saved = [{ identifier, phrase: `Hey, ${options.title}`, options }];
    onClose();
  }),
}));
vi.mock('#/platform/voiceShortcuts', () => ({ voiceShortcuts: service }));

const screens = {
  [SettingRoute.SIRI_SHORTCUTS]: SiriShortcutsScreen,
  [SettingRoute.ADD_SIRI_SHORTCUT]: AddSiriShortcutScreen,
  [ModalRoute.SIRI_SELECT_DEVICES]: SiriSelectDevicesScreen,
};

beforeEach(async () => {
  const home = openTestControls();
  home.addDevice('lamp', {}, { onboardingComplete: true });
  home.addDevice('other lamp', {}, { onboardingComplete: true });
  home.show(<TestScreens screens={screens} />);
  await expect.poll(() => navigationRef.isReady()).toBe(true);
  navigate(SettingRoute.ADD_SIRI_SHORTCUT);
});

it('a shortcut is for only one device, so a ticked device disables the others, but never itself', async () => {
  await userEvent.click(page.getByRole('button', { name: 'please select' }));
  const devices = page.getByRole('checkbox');

  await userEvent.click(devices.first());
  // A report replaces the record of the ticked device, which must not count as another device.
  dispatch(deviceActions.updateDevice({ localDeviceId: 'lamp', firmwareVersion: '9.9.9' }));

  await expect.element(devices.nth(1)).toBeDisabled();
  await expect.element(devices.first()).toBeEnabled();
});

it('a shortcut needs a name', async () => {
  await selectFirstLamp();
  await expect.element(getTopButton('Add to siri')).toBeDisabled();

  await userEvent.fill(page.getByPlaceholder('i.e. Movie night'), 'good night');
  await expect.element(getTopButton('Add to siri')).toBeEnabled();
});

it('a new shortcut is passed to the voice service, and appears in the list', async () => {
  await selectFirstLamp();
  await userEvent.fill(page.getByPlaceholder('i.e. Movie night'), 'good night');
  await userEvent.click(getTopButton('Add to siri'));

  await expect.element(page.getByText('Hey, good night')).toBeVisible();
  const [record] = service.donate.mock.calls[0]!;
  expect(record).toMatchObject({
    activityType: 'com.pelmora.tovra.controldevice.turnon',
    persistentIdentifier: 'lamp-status-on',
    userInfo: { id: 'lamp', entityType: 'device', msgKey: 'status', value: 'on' },
  });
  expect(service.suggest).toHaveBeenCalledWith([record]);
});

async function selectFirstLamp() {
  await userEvent.click(page.getByRole('button', { name: 'please select' }));
  await userEvent.click(page.getByRole('checkbox').first());
  await userEvent.click(getTopButton('Select'));
}

/** Screens below the current one may have a button with the same name. */
function getTopButton(name: string) {
  return page.getByRole('button', { name, exact: true }).last();
}

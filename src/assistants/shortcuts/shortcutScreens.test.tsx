import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/TestScreens';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute, SettingRoute } from '#/core/navigation/routes';
import { deviceActions } from '#/devices/devicesSlice';
import type { SavedShortcut, ShortcutRecord } from '#/platform/voiceShortcuts';
import { AddSiriShortcutScreen } from './AddSiriShortcutScreen';
import { SiriSelectDevicesScreen } from './SiriSelectDevicesScreen';
import { SiriShortcutsScreen } from './SiriShortcutsScreen';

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
vi.mock('#/communication/cloud/socket/socket');

const screens = {
  [SettingRoute.SIRI_SHORTCUTS]: SiriShortcutsScreen,
  [SettingRoute.ADD_SIRI_SHORTCUT]: AddSiriShortcutScreen,
  [ModalRoute.SIRI_SELECT_DEVICES]: SiriSelectDevicesScreen,
};

let home: ReturnType<typeof openTestControls>;
beforeEach(async () => {
  home = openTestControls();
  home.addDevice('lamp', {}, { onboardingComplete: true });
  home.addDevice('other', {}, { onboardingComplete: true });
  home.show(<TestScreens screens={screens} />);
  await expect.poll(() => navigationRef.isReady()).toBe(true);
});

const press = (name: string) => userEvent.click(page.getByRole('button', { name, exact: true }).last());

test('a shortcut for one device is passed to the voice service, and then appears in the list', async () => {
  navigate(SettingRoute.ADD_SIRI_SHORTCUT);
  await userEvent.click(page.getByRole('button', { name: 'please select' }));
  const rows = page.getByRole('checkbox');
  await userEvent.click(rows.first());
  home.store.dispatch(deviceActions.updateDevice({ localDeviceId: 'lamp', firmwareVersion: '9.9.9' }));
  await expect.element(rows.nth(1)).toBeDisabled();
  await expect.element(rows.first()).toBeEnabled();
  await press('Select');
  await expect.element(page.getByRole('button', { name: 'Add to siri' }).last()).toBeDisabled();
  await userEvent.fill(page.getByPlaceholder('i.e. Movie night'), 'good night');
  await press('Add to siri');

  await expect.element(page.getByText('Hey, good night')).toBeVisible();
  const [record] = service.donate.mock.calls[0]!;
  expect(record).toMatchObject({
    activityType: 'com.pelmora.tovra.controldevice.turnon',
    persistentIdentifier: 'lamp-status-on',
    userInfo: { id: 'lamp', entityType: 'device', msgKey: 'status', value: 'on' },
  });
  expect(service.suggest).toHaveBeenCalledWith([record]);
});

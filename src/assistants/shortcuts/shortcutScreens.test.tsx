import { beforeEach, describe, expect, it, vi } from 'vitest';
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

const voiceAssistant = vi.hoisted(() => ({
  saved: [] as SavedShortcut[],
  getSavedShortcuts: vi.fn(async () => [...voiceAssistant.saved]),
  /** Reports what the user did, so that the assistant can suggest it later. */
  donate: vi.fn(),
  /** Replaces the app's suggestions. */
  suggest: vi.fn(),
  /** Opens the assistant's dialog for a shortcut. In these tests, the user saves the shortcut there at once. */
  present: vi.fn((options: ShortcutRecord, onClose: () => void) => {
    const identifier = options.persistentIdentifier;
    voiceAssistant.saved = [{ identifier, phrase: `Hey, ${options.title}`, options }];
    onClose();
  }),
}));
vi.mock('#/platform/voiceShortcuts', () => ({ voiceShortcuts: voiceAssistant }));

const screens = {
  [SettingRoute.SIRI_SHORTCUTS]: SiriShortcutsScreen,
  [SettingRoute.ADD_SIRI_SHORTCUT]: AddSiriShortcutScreen,
  [ModalRoute.SIRI_SELECT_DEVICES]: SiriSelectDevicesScreen,
};

beforeEach(async () => {
  vi.clearAllMocks();
  voiceAssistant.saved = [];
  const home = openTestControls();
  home.addDevice('lamp', {}, { onboardingComplete: true });
  home.addDevice('other lamp', {}, { onboardingComplete: true });
  home.show(<TestScreens screens={screens} />);
  await expect.poll(() => navigationRef.isReady()).toBe(true);
  navigate(SettingRoute.ADD_SIRI_SHORTCUT);
});

const lamp = page.getByRole('checkbox', { name: 'lamp', exact: true });
async function openDevicesAndSelectLamp() {
  await userEvent.click(page.getByRole('button', { name: 'please select' }));
  await userEvent.click(lamp);
}

describe('the list of devices for a shortcut', () => {
  const otherLamp = page.getByRole('checkbox', { name: 'other lamp', exact: true });
  beforeEach(openDevicesAndSelectLamp);

  it('allows only one device', async () => {
    await expect.element(otherLamp).toBeDisabled();
  });

  it('lets the user deselect a device whose data has been updated since', async () => {
    // The store now has a new object for the device. The screen must not take it for another device.
    dispatch(deviceActions.updateDevice({ localDeviceId: 'lamp', firmwareVersion: '9.9.9' }));
    await expect.element(otherLamp).toBeDisabled();
    await expect.element(lamp).toBeEnabled();

    await userEvent.click(lamp);

    await expect.element(otherLamp).toBeEnabled();
  });
});

describe('a new shortcut', () => {
  const nameField = page.getByPlaceholder('i.e. Movie night');
  beforeEach(async () => {
    await openDevicesAndSelectLamp();
    await userEvent.click(getButton('Select'));
  });

  it('needs a name', async () => {
    await expect.element(getButton('Add to siri')).toBeDisabled();

    await userEvent.fill(nameField, 'good night');

    await expect.element(getButton('Add to siri')).toBeEnabled();
  });

  it('appears in the list with the phrase that starts it', async () => {
    await saveAs('good night');

    await expect.element(page.getByText('Hey, good night')).toBeVisible();
  });

  it('turns the device on if the user chooses nothing else', async () => {
    await saveAs('good night');
    await expect.element(page.getByText('Hey, good night')).toBeVisible();

    expect(getNewShortcut()).toMatchObject({
      activityType: 'com.pelmora.tovra.controldevice.turnon',
      persistentIdentifier: 'lamp-status-on',
      userInfo: { id: 'lamp', entityType: 'device', msgKey: 'status', value: 'on' },
    });
  });

  it('is also suggested by the voice assistant', async () => {
    await saveAs('good night');
    await expect.element(page.getByText('Hey, good night')).toBeVisible();

    expect(getNewShortcut()).toBeDefined();
    expect(voiceAssistant.suggest).toHaveBeenCalledWith([getNewShortcut()]);
  });

  async function saveAs(name: string) {
    await userEvent.fill(nameField, name);
    await userEvent.click(getButton('Add to siri'));
  }

  /** Returns the shortcut that the app has reported to the voice assistant after the user saved it. */
  const getNewShortcut = () => voiceAssistant.donate.mock.calls[0]![0];
});

/** Finds a button on the open screen, which comes last on the page. The screens below it may have one with the same name. */
function getButton(name: string) {
  return page.getByRole('button', { name, exact: true }).last();
}

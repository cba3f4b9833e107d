/*
 * Tests adding a voice shortcut for a lamp, from the form through the assistant's dialog and back
 * to the list. The voice service is replaced by mocks, while the form, the device selection and
 * the list are the real screens. Each test starts with the lamp already selected. addShortcut then
 * enters the name, submits, and returns the record and the callback that the form gave to present;
 * calling that callback stands for the end of the dialog.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { showScreens } from '#/control/testing/showScreens';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute, SettingRoute } from '#/core/navigation/routes';
import type { VoiceShortcuts } from '#/platform/voiceShortcuts';
import { button } from '#/ui/testing/button';
import { AddSiriShortcutScreen } from './AddSiriShortcutScreen';
import { SiriSelectDevicesScreen } from './SiriSelectDevicesScreen';
import { SiriShortcutsScreen } from './SiriShortcutsScreen';

/**
 * Hoisted, because vi.mock is moved above the imports and its factory would otherwise read this
 * constant before it is set.
 */
const voiceAssistant = vi.hoisted(() => ({
  getSavedShortcuts: vi.fn<VoiceShortcuts['getSavedShortcuts']>(),
  /** Opens the assistant's dialog. */
  present: vi.fn<VoiceShortcuts['present']>(),
  /** Replaces the shortcuts that the assistant suggests. */
  suggest: vi.fn(),
  /** Reports what the user did, so that the assistant can suggest it later. */
  donate: vi.fn(),
}));
vi.mock('#/platform/voiceShortcuts', () => ({ voiceShortcuts: voiceAssistant }));

const nameField = page.getByPlaceholder('i.e. Movie night');

describe('a new shortcut for a lamp', () => {
  beforeEach(async () => {
    // Drops the calls and results of the previous test. addShortcut depends on this, as it expects
    // exactly one call of present, and the list needs its result set again before it opens.
    vi.resetAllMocks();
    voiceAssistant.getSavedShortcuts.mockResolvedValue([]);
    await openFormAndSelectLamp();
  });

  it('needs a name', async () => {
    await expect.element(button('Add to siri')).toBeDisabled();

    await nameField.fill('good night');

    await expect.element(button('Add to siri')).toBeEnabled();
  });

  it('turns the lamp on if the user chooses nothing else', async () => {
    const { shortcut } = await addShortcut('good night');

    expect(shortcut).toMatchObject({
      title: 'good night',
      activityType: 'com.pelmora.tovra.controldevice.turnon',
      persistentIdentifier: 'lamp-status-on',
    });
  });

  it('can be suggested by the voice assistant from now on', async () => {
    const { shortcut } = await addShortcut('good night');

    expect(voiceAssistant.suggest).toHaveBeenCalledWith([shortcut]);
    expect(voiceAssistant.donate).toHaveBeenCalledWith(shortcut);
  });

  it('appears in the list after the user has saved it', async () => {
    const { closeDialog } = await addShortcut('good night');

    // Set before the dialog closes, because closing leads back to the list, which reads the saved
    // shortcuts again once it has focus.
    voiceAssistant.getSavedShortcuts.mockResolvedValue([{ identifier: 'new', phrase: 'Hey, good night' }]);
    closeDialog();

    await expect.element(page.getByText('Hey, good night')).toBeVisible();
  });
});

/** Opens the form on top of the list of shortcuts. */
async function openFormAndSelectLamp() {
  const home = openTestControls();
  home.addDevice('lamp', {});
  await showScreens(home, {
    [SettingRoute.SIRI_SHORTCUTS]: <SiriShortcutsScreen />,
    [SettingRoute.ADD_SIRI_SHORTCUT]: <AddSiriShortcutScreen />,
    [ModalRoute.SIRI_SELECT_DEVICES]: <SiriSelectDevicesScreen />,
  });
  navigate(SettingRoute.ADD_SIRI_SHORTCUT);
  await button(/please select/).click();
  await page.getByRole('checkbox', { name: 'lamp' }).click();
  await button('Select').click();
}

/** Completes the form. The voice assistant then opens its dialog, in which the user can save the shortcut. */
async function addShortcut(name: string) {
  await nameField.fill(name);
  await button('Add to siri').click();
  await vi.waitFor(() => expect(voiceAssistant.present).toHaveBeenCalledOnce());
  const [shortcut, closeDialog] = voiceAssistant.present.mock.lastCall!;
  return { shortcut, closeDialog };
}

import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { openTestControls } from '#/control/testing/openTestControls';
import { musicSyncActions } from '#/devices/effects/musicSyncSlice';
import { button, openScreen } from '#/effects/testing/showScreens';
import { createHomeForMusicSync, musicSyncSwitch, openMusicSync } from './testing/musicSyncScreen';
import { phoneMicrophone, repairMicrophone } from './testing/phoneMicrophone';

vi.mock('#/platform/microphone', () => import('./testing/phoneMicrophone'));

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  repairMicrophone();
  home = createHomeForMusicSync();
});

describe('the switch for Music Sync', () => {
  it('is disabled while the account can’t use Music Sync', async () => {
    home.store.dispatch(musicSyncActions.setIsEnabled(false));

    await openMusicSync(home);

    await expect.element(musicSyncSwitch).toBeDisabled();
  });

  it('asks for the microphone and starts with a single press', async () => {
    phoneMicrophone.access = 'allowed when asked';
    await openMusicSync(home);

    await musicSyncSwitch.click();

    await expect.element(musicSyncSwitch).toBeChecked();
    expect(phoneMicrophone.isRecording).toBe(true);
  });

  it('stays on while the microphone can’t be stopped', async () => {
    await openMusicSync(home);
    await musicSyncSwitch.click();
    await expect.element(musicSyncSwitch).toBeChecked();

    phoneMicrophone.isStuck = true;
    await musicSyncSwitch.click();
    await button('OK').click(); // closes the error message
    await expect.element(musicSyncSwitch).toBeChecked();

    phoneMicrophone.isStuck = false;
    await musicSyncSwitch.click();
    await expect.element(musicSyncSwitch).not.toBeChecked();
  });
});

it('the Music Sync screen lists the devices that can follow the music', async () => {
  await openMusicSync(home);

  await button('Synced devices').click();

  await expect.element(page.getByRole('switch', { name: 'lamp' })).toBeVisible();
});

it('the way back skips the welcome screen while Music Sync is running', async () => {
  await openMusicSync(home);
  await musicSyncSwitch.click();
  await expect.element(musicSyncSwitch).toBeChecked();

  await button('back').click();

  await expect.poll(openScreen).toBe('Home');
});

import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { button, EmptyScreen, openScreen, showScreens } from '#/control/testing/showScreens';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { musicSyncActions } from '#/devices/effects/musicSyncSlice';
import { wifiActions } from '#/devices/wifiSlice';
import { AudioColorProvider } from '#/effects/musicSync/AudioColorProvider';
import { MusicSyncScreen } from './MusicSyncScreen';
import { MusicSyncWelcomeScreen } from './MusicSyncWelcomeScreen';

// Music Sync lets lamps follow the music that the phone hears.

const microphone = vi.hoisted(() => ({
  lacksMicrophone: vi.fn(async () => false),
  canUseMicrophone: vi.fn(async () => true),
  requestMicrophone: vi.fn(async () => true),
  startMicrophone: vi.fn(async () => {}),
  stopMicrophone: vi.fn(async () => {}),
  onSoundBlock() {},
  onMicrophoneEnd() {},
}));
vi.mock('#/platform/microphone', () => microphone);

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  vi.resetAllMocks(); // each function of the microphone works again
  home = openTestControls();
  home.store.dispatch(wifiActions.setNetState({ type: 'wifi' }));
  home.addDevice('lamp', {}, { firmwareVersion: 'V1.1.1.310' });
});

/** Opens the welcome screen of Music Sync, and then Music Sync itself. */
async function openMusicSync() {
  await showScreens(home, {
    Home: EmptyScreen,
    [ModalRoute.WELCOME_MUSIC_SYNC]: MusicSyncWelcomeScreen,
    [ModalRoute.MUSIC_SYNC]: () => (
      <AudioColorProvider>
        <MusicSyncScreen />
      </AudioColorProvider>
    ),
  });
  navigate(ModalRoute.WELCOME_MUSIC_SYNC);
  navigate(ModalRoute.MUSIC_SYNC);
}

const musicSyncSwitch = page.getByRole('switch', { name: 'Music Sync' });

describe('the switch for Music Sync', () => {
  it('is disabled while the account can’t use Music Sync', async () => {
    home.store.dispatch(musicSyncActions.setIsEnabled(false));

    await openMusicSync();

    await expect.element(musicSyncSwitch).toBeDisabled();
  });

  it('asks for the microphone and starts with a single press', async () => {
    microphone.canUseMicrophone.mockResolvedValue(false);
    microphone.requestMicrophone.mockImplementation(async () => {
      microphone.canUseMicrophone.mockResolvedValue(true); // the user agrees
      return true;
    });
    await openMusicSync();

    await musicSyncSwitch.click();

    await expect.element(musicSyncSwitch).toBeChecked();
    expect(microphone.startMicrophone).toHaveBeenCalledOnce();
    expect(microphone.stopMicrophone).not.toHaveBeenCalled();
  });

  it('stays on while the microphone can’t be stopped', async () => {
    await openMusicSync();
    await musicSyncSwitch.click();
    await expect.element(musicSyncSwitch).toBeChecked();

    microphone.stopMicrophone.mockRejectedValueOnce(new Error('busy'));
    await musicSyncSwitch.click();
    await button('OK').click(); // closes the error message
    await expect.element(musicSyncSwitch).toBeChecked();

    await musicSyncSwitch.click();
    await expect.element(musicSyncSwitch).not.toBeChecked();
  });
});

it('the Music Sync screen lists the devices that can follow the music', async () => {
  await openMusicSync();

  await button('Synced devices').click();

  await expect.element(page.getByRole('switch', { name: 'lamp' })).toBeVisible();
});

it('the way back skips the welcome screen while Music Sync is running', async () => {
  await openMusicSync();
  await musicSyncSwitch.click();
  await expect.element(musicSyncSwitch).toBeChecked();

  await button('back').click();

  await expect.poll(openScreen).toBe('Home');
});

describe('the Music Sync screen says', () => {
  const message = (text: string) => page.getByText(text, { exact: true });

  it('"No Wi-Fi" if the phone has none', async () => {
    home.store.dispatch(wifiActions.setNetState({ type: 'cellular' }));
    await openMusicSync();
    await expect.element(message('No Wi-Fi')).toBeVisible();
  });

  it('"No access to the microphone" if the user denies it', async () => {
    microphone.canUseMicrophone.mockResolvedValue(false);
    await openMusicSync();
    await expect.element(message('No access to the microphone')).toBeVisible();
  });

  it('"Music Sync is not supported on this device" if the phone has no microphone', async () => {
    microphone.canUseMicrophone.mockResolvedValue(false);
    microphone.lacksMicrophone.mockResolvedValue(true);
    await openMusicSync();
    await expect.element(message('Music Sync is not supported on this device')).toBeVisible();
  });

  it('"Lamps not reachable" if the lamp is offline', async () => {
    home.connect('lamp', { status: 'offline' });
    await openMusicSync();
    await expect.element(message('Lamps not reachable')).toBeVisible();
  });

  it('"No lamp in your Wi-Fi" if only the cloud can reach the lamp', async () => {
    home.connect('lamp', { type: 'cloud' });
    await openMusicSync();
    await expect.element(message('No lamp in your Wi-Fi')).toBeVisible();
  });
});

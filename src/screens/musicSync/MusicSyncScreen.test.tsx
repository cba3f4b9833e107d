import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { button, EmptyScreen, getOpenScreen, showScreens } from '#/control/testing/showScreens';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { musicSyncActions } from '#/devices/effects/musicSyncSlice';
import { wifiActions } from '#/devices/wifiSlice';
import { AudioColorProvider } from '#/effects/musicSync/AudioColorProvider';
import { MusicSyncScreen } from './MusicSyncScreen';
import { MusicSyncWelcomeScreen } from './MusicSyncWelcomeScreen';

// Music Sync lets lamps follow the music that the phone hears.

const phone = vi.hoisted(() => ({
  microphone: 'allowed' as Microphone,
  startMicrophone: vi.fn(async () => {}),
  stopMicrophone: vi.fn(async () => {}),
}));
vi.mock('#/platform/microphone', () => ({
  lacksMicrophone: async () => phone.microphone === 'missing',
  canUseMicrophone: async () => phone.microphone === 'allowed',
  async requestMicrophone() {
    phone.microphone = 'allowed'; // the user agrees
    return true;
  },
  startMicrophone: phone.startMicrophone,
  stopMicrophone: phone.stopMicrophone,
  onSoundBlock() {},
  onMicrophoneEnd() {},
}));

type Microphone = 'allowed' | 'not allowed yet' | 'missing';
const setMicrophone = (state: Microphone) => {
  phone.microphone = state;
};

const FIRMWARE_WITH_MUSIC_SYNC = 'V1.1.1.310';

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  vi.resetAllMocks(); // the microphone can be started and stopped again
  setMicrophone('allowed');
  home = openTestControls();
  home.store.dispatch(wifiActions.setNetState({ type: 'wifi' }));
  home.addDevice('lamp', {}, { firmwareVersion: FIRMWARE_WITH_MUSIC_SYNC });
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
    setMicrophone('not allowed yet');
    await openMusicSync();

    await musicSyncSwitch.click();

    await expect.element(musicSyncSwitch).toBeChecked();
    expect(phone.startMicrophone).toHaveBeenCalledOnce();
    expect(phone.stopMicrophone).not.toHaveBeenCalled();
  });

  it('stays on while the microphone can’t be stopped', async () => {
    await openMusicSync();
    await musicSyncSwitch.click();
    await expect.element(musicSyncSwitch).toBeChecked();

    phone.stopMicrophone.mockRejectedValueOnce(new Error('busy'));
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

  await expect.poll(getOpenScreen).toBe('Home');
});

it.each([
  [
    '"No Wi-Fi" if the phone has none',
    { arrange: () => home.store.dispatch(wifiActions.setNetState({ type: 'cellular' })), text: 'No Wi-Fi' },
  ],
  [
    '"No access" if the user hasn’t allowed the microphone',
    { arrange: () => setMicrophone('not allowed yet'), text: 'No access to the microphone' },
  ],
  [
    '"Not supported" if the phone has no microphone',
    { arrange: () => setMicrophone('missing'), text: 'Music Sync is not supported on this device' },
  ],
  [
    '"Not reachable" if the lamp is offline',
    { arrange: () => home.setConnection('lamp', { status: 'offline' }), text: 'Lamps not reachable' },
  ],
  [
    '"No lamp" if only the cloud can reach the lamp',
    { arrange: () => home.setConnection('lamp', { type: 'cloud' }), text: 'No lamp in your Wi-Fi' },
  ],
])('the Music Sync screen says %s', async (_, { arrange, text }) => {
  arrange();

  await openMusicSync();

  await expect.element(page.getByText(text, { exact: true })).toBeVisible();
});

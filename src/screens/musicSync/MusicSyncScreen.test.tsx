import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/TestScreens';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { musicSyncActions } from '#/devices/effects/musicSyncSlice';
import { wifiActions } from '#/devices/wifiSlice';
import { AudioColorProvider } from '#/effects/musicSync/AudioColorProvider';
import { AlertProvider } from '#/ui/alerts/AlertProvider';
import { expectRequests } from '../testing/requests';
import { MusicSyncScreen } from './MusicSyncScreen';
import { MusicSyncWelcomeScreen } from './MusicSyncWelcomeScreen';

const microphone = vi.hoisted(() => ({ isThere: true, isAllowed: true, isRecording: false, isStuck: false }));
vi.mock('#/platform/microphone', () => ({
  onSoundBlock: () => {},
  onMicrophoneEnd: () => {},
  lacksMicrophone: async () => !microphone.isThere,
  canUseMicrophone: async () => microphone.isAllowed,
  requestMicrophone: async () => {
    microphone.isAllowed = true;
    return true;
  },
  startMicrophone: async () => {
    microphone.isRecording = true;
  },
  stopMicrophone: async () => {
    if (microphone.isStuck) throw new Error('The microphone does not answer');
    microphone.isRecording = false;
  },
}));

describe('the Music Sync screen', () => {
  /** The fields of a device that can follow the music: recent firmware and a complete setup. */
  const canFollowMusic = { firmwareVersion: 'V1.1.1.310', onboardingComplete: true };
  const musicSyncSwitch = page.getByRole('switch', { name: 'Music Sync' });

  let home: ReturnType<typeof openTestControls>;
  beforeEach(() => {
    Object.assign(microphone, { isThere: true, isAllowed: true, isRecording: false, isStuck: false });
    home = openTestControls();
    home.store.dispatch(wifiActions.setNetState({ type: 'wifi' }));
    const external = { mode: 'EXT_E131', port: 80, channel: 2 }; // follows the music in this mode
    home.addDevice('lamp', { external }, { name: 'Sofa lamp', ...canFollowMusic });
  });

  it.each([
    ['No Wi-Fi', () => home.store.dispatch(wifiActions.setNetState({ type: 'cellular' }))],
    ['No access to the microphone', () => Object.assign(microphone, { isAllowed: false })],
    [
      'Music Sync is not supported on this device',
      // Without a microphone, the app can't have access to one, either.
      () => Object.assign(microphone, { isThere: false, isAllowed: false }),
    ],
    ['Lamps not reachable', () => home.connect('lamp', { status: 'offline' })],
    ['No lamp in your Wi-Fi', () => home.connect('lamp', { type: 'cloud' })],
  ])('says "%s" if that prevents Music Sync', async (message, prevent) => {
    prevent();
    await openMusicSync();

    await expect.element(page.getByText(message, { exact: true })).toBeVisible();
  });

  it('can’t be switched on while Music Sync is disabled for the account', async () => {
    home.store.dispatch(musicSyncActions.setIsEnabled(false));
    await openMusicSync();

    await expect.element(musicSyncSwitch).toBeDisabled();
  });

  it('asks for the microphone and starts with a single press', async () => {
    microphone.isAllowed = false;
    await openMusicSync();

    await userEvent.click(musicSyncSwitch);

    await expect.element(musicSyncSwitch).toBeChecked();
    expect(microphone.isRecording).toBe(true);
  });

  it('skips the welcome screen on the way back if Music Sync is running', async () => {
    await openMusicSync(); // over the welcome screen
    await userEvent.click(musicSyncSwitch);
    await expect.element(musicSyncSwitch).toBeChecked();

    const backButton = page.getByRole('button', { name: 'Back' }).last(); // the welcome screen below has one, too
    await userEvent.click(backButton);

    await expect.poll(() => navigationRef.getCurrentRoute()?.name).toBe('Home');
  });

  it('shows Music Sync as running until the microphone has really stopped', async () => {
    await openMusicSync();
    await userEvent.click(musicSyncSwitch);
    await expect.element(musicSyncSwitch).toBeChecked();

    microphone.isStuck = true;
    await userEvent.click(musicSyncSwitch);
    await userEvent.click(page.getByRole('button', { name: 'OK' })); // closes the error message
    await expect.element(musicSyncSwitch).toBeChecked();

    microphone.isStuck = false;
    await userEvent.click(musicSyncSwitch);
    await expect.element(musicSyncSwitch).not.toBeChecked();
  });

  it('keeps the port and channel of a device that the user removes from Music Sync', async () => {
    await openMusicSync();
    await userEvent.click(page.getByRole('button', { name: 'Synced devices' }));

    await userEvent.click(page.getByRole('switch', { name: 'Sofa lamp' }));
    await expectRequests(home, [{ to: 'lamp', external: { mode: 'EXT_OFF', port: 80, channel: 2 } }]);
  });

  it('adds a device without music settings in the default mode, UDP', async () => {
    home.addDevice('purifier', {}, { name: 'Purifier', ...canFollowMusic });
    await openMusicSync();
    await userEvent.click(page.getByRole('button', { name: 'Synced devices' }));

    await userEvent.click(page.getByRole('switch', { name: 'Purifier' }));
    await expectRequests(home, [{ to: 'purifier', external: { mode: 'EXT_UDP' } }]);
  });

  async function openMusicSync() {
    home.show(
      <AlertProvider>
        <AudioColorProvider>
          <TestScreens
            screens={{
              Home: () => null,
              [ModalRoute.WELCOME_MUSIC_SYNC]: MusicSyncWelcomeScreen,
              [ModalRoute.MUSIC_SYNC]: MusicSyncScreen,
            }}
          />
        </AudioColorProvider>
      </AlertProvider>,
    );
    await expect.poll(() => navigationRef.isReady()).toBe(true);
    navigate(ModalRoute.WELCOME_MUSIC_SYNC);
    navigate(ModalRoute.MUSIC_SYNC);
  }
});

import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/TestScreens';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { musicSyncActions } from '#/devices/effects/musicSyncSlice';
import { wifiActions } from '#/devices/wifiSlice';
import { AudioColorProvider } from '#/effects/musicSync/AudioColorProvider';
import { AlertProvider } from '#/ui/alerts/AlertProvider';
import { MusicSyncScreen } from './MusicSyncScreen';
import { MusicSyncWelcomeScreen } from './MusicSyncWelcomeScreen';

vi.mock('#/communication/cloud/socket/socket');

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
beforeEach(() => {
  Object.assign(microphone, { isThere: true, isAllowed: true, isRecording: false, isStuck: false });
});

/** The fields of a device that can follow the music: it needs recent firmware and a complete setup. */
const ready = { firmwareVersion: 'V1.1.1.310', onboardingComplete: true };

async function open(prepare: (home: ReturnType<typeof openTestControls>) => void = () => {}) {
  const home = openTestControls();
  home.store.dispatch(wifiActions.setNetState({ type: 'wifi' }));
  const external = { mode: 'EXT_E131', port: 80, channel: 2 };
  home.addDevice('lamp', { external }, { name: 'Sofa lamp', ...ready });
  prepare(home);
  home.show(
    <AlertProvider>
      <AudioColorProvider>
        <TestScreens
          screens={{
            Below: () => null,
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
  return home;
}

const button = () => page.getByRole('switch', { name: 'Music Sync' });

test.each<[string, Parameters<typeof open>[0]]>([
  ['No Wi-Fi', ({ store }) => store.dispatch(wifiActions.setNetState({ type: 'cellular' }))],
  [
    'No access to the microphone',
    () => {
      microphone.isAllowed = false;
    },
  ],
  [
    'Music Sync is not supported on this device',
    () => {
      Object.assign(microphone, { isThere: false, isAllowed: false });
    },
  ],
  ['Lamps not reachable', ({ connect }) => connect('lamp', { status: 'offline' })],
  ['No lamp in your Wi-Fi', ({ connect }) => connect('lamp', { type: 'cloud' })],
])('the card shows the first obstacle: %s', async (title, prepare) => {
  await open(prepare);
  await expect.element(page.getByText(title, { exact: true })).toBeVisible();
});

test('one press requests the microphone and starts Music Sync, and going back then skips the welcome', async () => {
  microphone.isAllowed = false;
  await open();
  await userEvent.click(button());
  await expect.element(button()).toBeChecked();
  expect(microphone.isRecording).toBe(true);
  await userEvent.click(page.getByRole('button', { name: 'Back' }).last());
  await expect.poll(() => navigationRef.getCurrentRoute()?.name).toBe('Below');
});

test('a microphone that fails to stop is still shown as running, and can be stopped later', async () => {
  await open();
  await userEvent.click(button());
  await expect.element(button()).toBeChecked();
  microphone.isStuck = true;
  await userEvent.click(button());
  await userEvent.click(page.getByRole('button', { name: 'OK' }));
  await expect.element(button()).toBeChecked();
  microphone.isStuck = false;
  await userEvent.click(button());
  await expect.element(button()).not.toBeChecked();
});

test('the device list changes only the method of a device, not its port and channel', async () => {
  const { takeSent } = await open(({ addDevice }) => addDevice('other', {}, { name: 'Purifier', ...ready }));
  await userEvent.click(page.getByRole('button', { name: 'Synced devices' }));
  await userEvent.click(page.getByRole('switch', { name: 'Sofa lamp' }));
  await userEvent.click(page.getByRole('switch', { name: 'Purifier' }));
  await expect
    .poll(() => takeSent().map(([, { external }]) => external))
    .toEqual([{ mode: 'EXT_OFF', port: 80, channel: 2 }, { mode: 'EXT_UDP' }]);
});

test('Music Sync cannot be started while it is disabled for the account', async () => {
  await open(({ store }) => store.dispatch(musicSyncActions.setIsEnabled(false)));
  await expect.element(button()).toBeDisabled();
});

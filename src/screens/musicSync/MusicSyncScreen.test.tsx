/*
 * Tests Music Sync as the user of a phone meets it: the switch, the list of devices, the way back
 * and the explanations of problems. The microphone module is replaced by a fake that reads and
 * changes one shared phone object. Before each test, the phone and the home are reset to a state
 * with an allowed microphone, Wi-Fi and a suitable lamp. A test then changes what it needs and
 * opens the screen through the welcome screen.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls, type TestControls } from '#/control/testing/openTestControls';
import { getOpenScreen, showScreens } from '#/control/testing/showScreens';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { musicSyncActions } from '#/devices/effects/musicSyncSlice';
import { wifiActions } from '#/devices/wifiSlice';
import { AudioColorProvider } from '#/effects/musicSync/AudioColorProvider';
import { button } from '#/ui/testing/button';
import { MusicSyncScreen } from './MusicSyncScreen';
import { MusicSyncWelcomeScreen } from './MusicSyncWelcomeScreen';

// Music Sync lets lamps follow the music that the phone hears.

interface Phone {
  microphone: 'allowed' | 'not allowed yet' | 'missing';
  /** What the app has done with the microphone, in order. */
  calls: ('start' | 'stop')[];
  /** Whether the microphone can't be stopped. */
  isStuck: boolean;
}
/**
 * Vitest moves vi.mock above the imports, so its factory needs an object that is created equally
 * early. The object is empty at first, and the hook before each test fills it.
 */
const phone = vi.hoisted(() => ({}) as Phone);
vi.mock('#/platform/microphone', () => ({
  // With "not allowed yet", this and the next function both return false: there is a microphone,
  // but it can't be used so far.
  lacksMicrophone: async () => phone.microphone === 'missing',
  canUseMicrophone: async () => phone.microphone === 'allowed',
  async requestMicrophone() {
    phone.microphone = 'allowed'; // the user agrees
    return true;
  },
  async startMicrophone() {
    phone.calls.push('start');
  },
  async stopMicrophone() {
    // The error comes before the entry in the calls, so a failed stop isn't recorded as one.
    if (phone.isStuck) throw new Error('busy');
    phone.calls.push('stop');
  },
  // The fake drops both callbacks, so no sound arrives in these tests and the microphone doesn't
  // end by itself.
  onSoundBlock() {},
  onMicrophoneEnd() {},
}));

let home: TestControls;
beforeEach(() => {
  // Changes the existing object, because the fake functions refer to that one. The satisfies check
  // reports a field that is missing from the reset.
  Object.assign(phone, { microphone: 'allowed', calls: [], isStuck: false } satisfies Phone);
  home = openTestControls();
  // The switch is disabled without Wi-Fi, so this is needed for any test that presses it.
  home.store.dispatch(wifiActions.setNetState({ type: 'wifi' }));
  home.addDevice('lamp', {}, { firmwareVersion: 'V1.1.1.310' }); // older ones lack Music Sync
});

/** Opens the welcome screen of Music Sync, and then Music Sync itself. */
async function openMusicSync() {
  await showScreens(home, {
    Home: null,
    [ModalRoute.WELCOME_MUSIC_SYNC]: <MusicSyncWelcomeScreen />,
    [ModalRoute.MUSIC_SYNC]: (
      <AudioColorProvider>
        <MusicSyncScreen />
      </AudioColorProvider>
    ),
  });
  // Two steps build the stack Home, welcome, Music Sync. The back button looks for the welcome
  // screen directly below, and Home is where it can end up.
  navigate(ModalRoute.WELCOME_MUSIC_SYNC);
  navigate(ModalRoute.MUSIC_SYNC);
}

const musicSyncSwitch = page.getByRole('switch', { name: 'Music Sync' });

async function startMusicSync() {
  await openMusicSync();
  await musicSyncSwitch.click();
  // Waits until the switch is on, so that a test doesn't go on while the start is still running.
  await expect.element(musicSyncSwitch).toBeChecked();
}

describe('the switch for Music Sync', () => {
  it('is disabled while the account can’t use Music Sync', async () => {
    home.store.dispatch(musicSyncActions.setIsEnabled(false));

    await openMusicSync();

    await expect.element(musicSyncSwitch).toBeDisabled();
  });

  it('asks for the microphone and starts with a single press', async () => {
    // With this state the microphone can't be used yet, so the press has to ask for it before it
    // can start.
    phone.microphone = 'not allowed yet';

    await startMusicSync();

    expect(phone.calls).toEqual(['start']);
  });

  it('stays on while the microphone can’t be stopped', async () => {
    await startMusicSync();

    phone.isStuck = true;
    // The fake now fails to stop. The microphone is still running, so the switch must not appear
    // as off after the error.
    await musicSyncSwitch.click();
    await button('OK').click(); // closes the error message
    await expect.element(musicSyncSwitch).toBeChecked();

    phone.isStuck = false;
    // A second press succeeds, which shows that the failure hasn't left the switch blocked.
    await musicSyncSwitch.click();
    await expect.element(musicSyncSwitch).not.toBeChecked();
  });
});

describe('the list of synced devices on the Music Sync screen', () => {
  const lampSwitch = page.getByRole('switch', { name: 'lamp' });
  beforeEach(async () => {
    await openMusicSync();
    await button('Synced devices').click();
  });

  it('removes a lamp without changing its port and channel', async () => {
    home.report('lamp', { external: { mode: 'EXT_E131', port: 80, channel: 2 } });
    // Waits for the report to reach the row. A press before that would find the switch off, and
    // would add the lamp instead of removing it.
    await expect.element(lampSwitch).toBeChecked();

    await lampSwitch.click();

    expect(home.takeSent()).toEqual([{ to: 'lamp', external: { mode: 'EXT_OFF', port: 80, channel: 2 } }]);
  });

  it('adds a lamp without music settings in the default mode, UDP', async () => {
    await lampSwitch.click();

    expect(home.takeSent()).toEqual([{ to: 'lamp', external: { mode: 'EXT_UDP' } }]);
  });
});

it('the way back skips the welcome screen while Music Sync is running', async () => {
  await startMusicSync();

  await button('back').click();

  // One press passes two screens, Music Sync and the welcome screen. Polling repeats the check
  // until the navigation has finished.
  await expect.poll(getOpenScreen).toBe('Home');
});

// Each case takes away one condition that the common setup provides, and names the text that must
// then appear.
it.each([
  [
    'the phone has no Wi-Fi',
    { arrange: () => home.store.dispatch(wifiActions.setNetState({ type: 'cellular' })), text: 'No Wi-Fi' },
  ],
  [
    'the user hasn’t allowed the microphone',
    { arrange: () => (phone.microphone = 'not allowed yet'), text: 'No access to the microphone' },
  ],
  [
    'the phone has no microphone',
    { arrange: () => (phone.microphone = 'missing'), text: 'Music Sync is not supported on this device' },
  ],
  [
    'the lamp is offline',
    { arrange: () => home.setConnection('lamp', { status: 'offline' }), text: 'Lamps not reachable' },
  ],
  [
    'only the cloud can reach the lamp',
    { arrange: () => home.setConnection('lamp', { type: 'cloud' }), text: 'No lamp in your Wi-Fi' },
  ],
])('the Music Sync screen explains the problem if %s', async (_, { arrange, text }) => {
  // Runs before the screen opens, so the problem already exists when it is first shown.
  arrange();

  await openMusicSync();

  await expect.element(page.getByText(text, { exact: true })).toBeVisible();
});

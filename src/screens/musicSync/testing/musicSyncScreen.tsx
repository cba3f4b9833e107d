import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { wifiActions } from '#/devices/wifiSlice';
import { AudioColorProvider } from '#/effects/musicSync/AudioColorProvider';
import { EmptyScreen, showScreens } from '#/effects/testing/showScreens';
import { MusicSyncScreen } from '../MusicSyncScreen';
import { MusicSyncWelcomeScreen } from '../MusicSyncWelcomeScreen';

type Home = ReturnType<typeof openTestControls>;

/** Creates a home in which Music Sync works: the phone has Wi-Fi, and the lamp can follow the music. */
export function createHomeForMusicSync(): Home {
  const home = openTestControls();
  home.store.dispatch(wifiActions.setNetState({ type: 'wifi' }));
  home.addDevice('lamp', {}, { firmwareVersion: 'V1.1.1.310', onboardingComplete: true });
  return home;
}

/** Opens the welcome screen of Music Sync, and then Music Sync itself. */
export async function openMusicSync(home: Home): Promise<void> {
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

/** The switch that starts and stops Music Sync. */
export const musicSyncSwitch = page.getByRole('switch', { name: 'Music Sync' });

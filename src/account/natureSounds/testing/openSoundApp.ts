import { expect, vi } from 'vitest';
import { openTestControls } from '#/control/testing/openTestControls';
import { downloadMissingSound } from '#/core/appConfig/downloadMissingSound';
import { natureSounds } from '#/core/appConfig/natureSounds';
import { appActions, getConfig } from '#/core/appSlice';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute, Route } from '#/core/navigation/routes';
import { getState } from '#/core/store/storeAccess';
import { createDeferred } from '#/core/testing/createDeferred';
import { button, EmptyScreen, openScreen, showScreens } from '#/effects/testing/showScreens';
import { soundPlayer } from '#/platform/soundPlayer';
import { natureSoundPlayer } from '#/ui/sounds/natureSoundPlayer';
import { SelectSoundScreen } from '../SelectSoundScreen';

/** The phone has no files in these tests, so the player loads all sounds from this address. */
const soundURL = new URL(
  '../../../../simulated-home/cloud/assets/naturesound/sounds/fire_crackling.mp3',
  import.meta.url,
).href;
const sounds = natureSounds.map((sound) => ({ ...sound, soundURL }));

export const winter = sounds.find(({ title }) => title.en === 'Winter')!;

/**
 * Opens an app that has only an empty home screen and the list of sounds. Downloads of sounds succeed at once. This needs
 * `vi.mock('#/core/appConfig/downloadMissingSound', { spy: true })` in the test.
 */
export async function openSoundApp() {
  soundPlayer.reset();
  vi.mocked(downloadMissingSound).mockReset().mockResolvedValue(undefined);
  const home = openTestControls();
  home.store.dispatch(appActions.setConfig({ ...getConfig(getState()), natureSounds: sounds }));
  await showScreens(home, { [Route.TAB]: EmptyScreen, [ModalRoute.SELECT_SOUNDS]: SelectSoundScreen });
  const onSave = vi.fn();

  return {
    /** Called with the sound that the user has saved. */
    onSave,
    openListOfSounds: (selectedSound?: typeof winter) =>
      navigate(ModalRoute.SELECT_SOUNDS, { handleAudioAction: onSave, selectedSound }),
    /** Taps a sound in the list. Resolves when the preview is playing. */
    async playPreview(title: string) {
      await button(title).click();
      await expect.poll(getPlayingSound).toBe(title);
    },
    /** A scene starts on a lamp, and its sound on the phone. */
    startSceneWithSound: (sound: typeof winter) => natureSoundPlayer.startPlayback(sound),
    /** Lets the next download take until the test resolves it. */
    delayDownload() {
      const download = createDeferred<void>();
      vi.mocked(downloadMissingSound).mockReturnValueOnce(download.promise);
      return download;
    },
  };
}

/** Returns the title of the sound that is playing. */
export function getPlayingSound() {
  const { activeTrack, isPlaying } = soundPlayer.getState();
  return isPlaying && activeTrack ? activeTrack.title : null;
}

/** Returns which screen is open. */
export function getScreen() {
  const route = openScreen();
  if (route === Route.TAB) return 'home';
  if (route === ModalRoute.SELECT_SOUNDS) return 'list of sounds';
  throw new Error(`Unexpected screen: ${route}`);
}

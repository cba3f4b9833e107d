/*
 * Tests the list of nature sounds together with the real players: previews, deselecting, saving
 * and the download that follows. Every test starts on an empty home screen with a reset player and
 * opens the list through navigation, passing `onSave` as the callback. The download is a spy that
 * succeeds at once, unless a test holds it back with a deferred promise. What the user hears is
 * read from the state of `soundPlayer`.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { openTestControls } from '#/control/testing/openTestControls';
import { getOpenScreen, showScreens } from '#/control/testing/showScreens';
import { downloadMissingSound } from '#/core/appConfig/downloadMissingSound';
import { natureSounds } from '#/core/appConfig/natureSounds';
import { appActions, getConfig } from '#/core/appSlice';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { getState } from '#/core/store/storeAccess';
import { createDeferred } from '#/core/testing/createDeferred';
import { untilIdle } from '#/core/testing/untilIdle';
import { pressBackKey } from '#/platform/backKey';
import { soundPlayer } from '#/platform/soundPlayer';
import { natureSoundPlayer } from '#/ui/sounds/natureSoundPlayer';
import { button } from '#/ui/testing/button';
import { SelectSoundScreen } from './SelectSoundScreen';

// Turns the exports into spies, so that `beforeEach` and single tests can decide how a download
// ends.
vi.mock('#/core/appConfig/downloadMissingSound', { spy: true });

/** The phone has no files in these tests, so the player loads all sounds from this address. */
const soundURL = new URL(
  '../../../simulated-home/cloud/assets/naturesound/sounds/fire_crackling.mp3',
  import.meta.url,
).href;
const sounds = natureSounds.map((sound) => ({ ...sound, soundURL }));
const winter = sounds.find(({ title }) => title.en === 'Winter')!;

const LIST_OF_SOUNDS = ModalRoute.SELECT_SOUNDS;
const onSave = vi.fn();

beforeEach(async () => {
  soundPlayer.reset();
  onSave.mockClear();
  // The reset also drops a `mockReturnValueOnce` that an earlier test may have left unused.
  vi.mocked(downloadMissingSound).mockReset().mockResolvedValue(undefined);
  const home = openTestControls();
  // Replaces just the sounds in the configuration. The screen prefers this list to the built-in
  // one.
  home.store.dispatch(appActions.setConfig({ ...getConfig(getState()), natureSounds: sounds }));
  await showScreens(home, { Home: null, [LIST_OF_SOUNDS]: <SelectSoundScreen /> });
});

const openListOfSounds = (selectedSound?: typeof winter) =>
  navigate(LIST_OF_SOUNDS, { handleAudioAction: onSave, selectedSound });

/** Returns the title of the sound that is playing. */
function getPlayingSound() {
  // A paused track is still the active one, so `isPlaying` has to be checked too.
  const { activeTrack, isPlaying } = soundPlayer.getState();
  return isPlaying && activeTrack ? activeTrack.title : null;
}

describe('a tap on a sound plays a preview, which', () => {
  beforeEach(async () => {
    openListOfSounds();
    await button('Fire Crackling').click();
    await expect.poll(getPlayingSound).toBe('Fire Crackling');
  });

  it('can be paused and resumed', async () => {
    await button('pause').click();
    await expect.poll(getPlayingSound).toBeNull();

    await button('play').click();
    await expect.poll(getPlayingSound).toBe('Fire Crackling');
  });

  it('ends when the user leaves the list without saving', async () => {
    pressBackKey();

    await expect.poll(getOpenScreen).toBe('Home');
    await expect.poll(getPlayingSound).toBeNull();
    expect(onSave).not.toHaveBeenCalled();
  });

  it('is replaced by the sound of a scene, which continues when the user leaves the list', async () => {
    // The scene's sound takes over the player, so the active track is no longer a preview when the
    // list closes. The clean-up on leaving must then not stop it.
    await natureSoundPlayer.startPlayback(winter); // for a scene that was started earlier on a slow lamp
    await expect.poll(getPlayingSound).toBe('Winter');

    await button('close').click();

    await expect.poll(getOpenScreen).toBe('Home');
    expect(getPlayingSound()).toBe('Winter');
  });
});

it('another tap on the selected sound deselects it', async () => {
  openListOfSounds(winter);

  await button('Winter').click();
  await button('Save').click();

  await expect.poll(getOpenScreen).toBe('Home');
  // The callback must run even without a sound, because this is how the caller learns that the
  // sound was removed.
  expect(onSave).toHaveBeenCalledExactlyOnceWith(undefined);
});

describe('the download of a saved sound', () => {
  let download: ReturnType<typeof createDeferred<void>>;
  beforeEach(async () => {
    download = createDeferred();
    // Keeps the next download pending until a test resolves it, so each test here starts in the
    // middle of saving.
    vi.mocked(downloadMissingSound).mockReturnValueOnce(download.promise);
    openListOfSounds();
    await button('Winter').click();
    await expect.poll(getPlayingSound).toBe('Winter');
    await button('Save').click();
  });

  it('delays neither the selection of the sound nor the end of its preview', () => {
    // These checks don't poll, because both effects must have happened while the download is still
    // pending.
    expect(onSave).toHaveBeenCalledExactlyOnceWith(winter);
    expect(getPlayingSound()).toBeNull();
  });

  it('keeps the list open until it has ended', async () => {
    // Gives the screen time to close by mistake. Without the wait, the check would pass before
    // anything could happen.
    await untilIdle();
    expect(getOpenScreen()).toBe(LIST_OF_SOUNDS);

    download.resolve();

    await expect.poll(getOpenScreen).toBe('Home');
  });

  it('doesn’t close a list that the user has opened again in the meantime', async () => {
    await button('close').click();
    await expect.poll(getOpenScreen).toBe('Home');
    openListOfSounds();

    // Ends the download that the first, closed list is waiting for. That list no longer has the
    // focus, so it mustn't go back.
    download.resolve();

    await untilIdle();
    expect(getOpenScreen()).toBe(LIST_OF_SOUNDS);
  });
});

import { beforeEach, describe, expect, it, vi } from 'vitest';
import { openTestControls } from '#/control/testing/openTestControls';
import { natureSounds } from '#/core/appConfig/natureSounds';
import { appActions, getConfig } from '#/core/appSlice';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute, Route } from '#/core/navigation/routes';
import { getState } from '#/core/store/storeAccess';
import { createDeferred } from '#/core/testing/createDeferred';
import { untilIdle } from '#/core/testing/untilIdle';
import { button, EmptyScreen, openScreen, showScreens } from '#/effects/testing/showScreens';
import { pressBackKey } from '#/platform/backKey';
import { soundPlayer } from '#/platform/soundPlayer';
import { natureSoundPlayer } from '#/ui/sounds/natureSoundPlayer';
import { SelectSoundScreen } from './SelectSoundScreen';

const downloadMissingSound = vi.hoisted(() => vi.fn(async () => {}));
vi.mock('#/core/appConfig/downloadMissingSound', () => ({ downloadMissingSound }));

/** The phone has no files in this test, so the player loads all sounds from this address. */
const soundURL = new URL(
  '../../../simulated-home/cloud/assets/naturesound/sounds/fire_crackling.mp3',
  import.meta.url,
).href;
const sounds = natureSounds.map((sound) => ({ ...sound, soundURL }));
const winter = sounds.find(({ title }) => title.en === 'Winter')!;

beforeEach(async () => {
  vi.clearAllMocks();
  soundPlayer.reset();
  const home = openTestControls();
  home.store.dispatch(appActions.setConfig({ ...getConfig(getState()), natureSounds: sounds }));
  await showScreens(home, { [Route.TAB]: EmptyScreen, [ModalRoute.SELECT_SOUNDS]: SelectSoundScreen });
});

const onSave = vi.fn();
const openSounds = (selectedSound?: typeof winter) =>
  navigate(ModalRoute.SELECT_SOUNDS, { handleAudioAction: onSave, selectedSound });

describe('a tap on a sound plays a preview, which', () => {
  beforeEach(async () => {
    openSounds();
    await button('Fire Crackling').click();
    await expect.poll(getPlayingSound).toBe('Fire Crackling');
  });

  it('can be paused and resumed', async () => {
    await button('pause').click();
    await expect.poll(getPlayingSound).toBeNull();

    await button('play').click();
    await expect.poll(getPlayingSound).toBe('Fire Crackling');
  });

  it('ends when the user leaves the screen without saving', async () => {
    pressBackKey();

    await expect.poll(openScreen).toBe(Route.TAB);
    await expect.poll(getPlayingSound).toBeNull();
    expect(onSave).not.toHaveBeenCalled();
  });

  it('can be replaced by the sound of a scene, which continues when the screen closes', async () => {
    await natureSoundPlayer.startPlayback(winter); // as a scene does

    await button('close').click();

    await expect.poll(openScreen).toBe(Route.TAB);
    expect(getPlayingSound()).toBe('Winter');
  });
});

it('another tap on the selected sound deselects it', async () => {
  openSounds(winter);

  await button('Winter').click();
  await button('Save').click();

  await expect.poll(openScreen).toBe(Route.TAB);
  expect(onSave).toHaveBeenCalledExactlyOnceWith(undefined);
});

describe('a saved sound that is still being downloaded', () => {
  let download: ReturnType<typeof createDeferred<void>>;
  beforeEach(async () => {
    download = createDeferred();
    downloadMissingSound.mockReturnValueOnce(download.promise);
    openSounds();
    await button('Winter').click();
    await expect.poll(getPlayingSound).toBe('Winter');
    await button('Save').click();
  });

  it('is already selected, but no longer plays', () => {
    expect(onSave).toHaveBeenCalledExactlyOnceWith(winter);
    expect(getPlayingSound()).toBeNull();
  });

  it('keeps the screen open until the download ends', async () => {
    await untilIdle();
    expect(openScreen()).toBe(ModalRoute.SELECT_SOUNDS);

    download.resolve();

    await expect.poll(openScreen).toBe(Route.TAB);
  });

  it('doesn’t close the screen if the user has closed and reopened it since', async () => {
    await button('close').click();
    openSounds();

    download.resolve();

    await untilIdle();
    expect(openScreen()).toBe(ModalRoute.SELECT_SOUNDS);
  });
});

/** Returns the title of the sound that is playing. */
function getPlayingSound() {
  const { activeTrack, isPlaying } = soundPlayer.getState();
  return isPlaying && activeTrack ? activeTrack.title : null;
}

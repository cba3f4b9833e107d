import { beforeEach, describe, expect, it, vi } from 'vitest';
import { TestScreens } from '#/control/testing/TestScreens';
import { natureSounds } from '#/core/appConfig/natureSounds';
import { appActions, getConfig } from '#/core/appSlice';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute, Route } from '#/core/navigation/routes';
import { dispatch, getState } from '#/core/store/storeAccess';
import { createDeferred } from '#/core/testing/createDeferred';
import { button, EmptyScreen, openScreen } from '#/effects/testing/showScreens';
import { pressBackKey } from '#/platform/backKey';
import { soundPlayer } from '#/platform/soundPlayer';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { natureSoundPlayer } from '#/ui/sounds/natureSoundPlayer';
import { SelectSoundScreen } from './SelectSoundScreen';

const downloadMissingSound = vi.hoisted(() => vi.fn(async () => {}));
vi.mock('#/core/appConfig/downloadMissingSound', () => ({ downloadMissingSound }));

// The screen lets the user select the sound of a scene. A tap on a sound also plays a preview of it.
const screens = { [Route.TAB]: EmptyScreen, [ModalRoute.SELECT_SOUNDS]: SelectSoundScreen };

/** The phone has no files in this test, so the player loads all sounds from this address. */
const soundURL = new URL(
  '../../../simulated-home/cloud/assets/naturesound/sounds/fire_crackling.mp3',
  import.meta.url,
).href;
const sounds = natureSounds.map((sound) => ({ ...sound, soundURL }));
const fire = sounds.find(({ title }) => title.en === 'Fire Crackling')!;
const winter = sounds.find(({ title }) => title.en === 'Winter')!;

/** Receives the sound that the user has selected. */
const onSelect = vi.fn();

beforeEach(async () => {
  dispatch(appActions.setConfig({ ...getConfig(getState()), natureSounds: sounds }));
  soundPlayer.reset();
  vi.clearAllMocks();
  renderInKit(<TestScreens screens={screens} />);
  await expect.poll(() => navigationRef.isReady()).toBe(true);
});

describe('a preview', () => {
  beforeEach(async () => {
    navigate(ModalRoute.SELECT_SOUNDS, { handleAudioAction: onSelect });
    await button('Fire Crackling').click();
    await expect.poll(getPlayingSound).toBe('Fire Crackling');
  });

  it('can be paused and resumed', async () => {
    await button('pause').click();
    await expect.poll(getPlayingSound).toBeNull();

    await button('play').click();
    await expect.poll(getPlayingSound).toBe('Fire Crackling');
  });

  it('ends when the user leaves the screen without saving the sound', async () => {
    pressBackKey();

    await expect.poll(openScreen).toBe(Route.TAB);
    await expect.poll(getPlayingSound).toBeNull();
    expect(onSelect).not.toHaveBeenCalled();
  });
});

it('closing the screen doesn’t stop the sound of a scene', async () => {
  navigate(ModalRoute.SELECT_SOUNDS, { handleAudioAction: onSelect });
  await button('Winter').click();
  await startSceneWithSound(fire);

  await button('close').click();

  await expect.poll(openScreen).toBe(Route.TAB);
  expect(getPlayingSound()).toBe('Fire Crackling');
});

it('another tap on the selected sound deselects it', async () => {
  navigate(ModalRoute.SELECT_SOUNDS, { handleAudioAction: onSelect, selectedSound: winter });

  await button('Winter').click();
  await button('Save').click();

  await expect.poll(openScreen).toBe(Route.TAB);
  expect(onSelect).toHaveBeenCalledExactlyOnceWith(undefined);
});

describe('a sound that is still being downloaded after the user has saved it', () => {
  let download: ReturnType<typeof createDeferred<void>>;
  beforeEach(async () => {
    download = createDeferred();
    downloadMissingSound.mockReturnValueOnce(download.promise);
    navigate(ModalRoute.SELECT_SOUNDS, { handleAudioAction: onSelect });
    await button('Winter').click();
    await expect.poll(getPlayingSound).toBe('Winter');
    await button('Save').click();
  });

  it('is already selected, but no longer plays', () => {
    expect(onSelect).toHaveBeenCalledExactlyOnceWith(winter);
    expect(getPlayingSound()).toBeNull();
  });

  it('keeps the screen open until the download ends', async () => {
    await waitForPossibleClose();
    expect(openScreen()).toBe(ModalRoute.SELECT_SOUNDS);

    download.resolve();

    await expect.poll(openScreen).toBe(Route.TAB);
  });

  it('doesn’t close the screen if the user has closed and reopened it since', async () => {
    await button('close').click();
    navigate(ModalRoute.SELECT_SOUNDS, { handleAudioAction: onSelect });

    download.resolve();

    await waitForPossibleClose();
    expect(openScreen()).toBe(ModalRoute.SELECT_SOUNDS);
  });
});

/** Starts the sound as a scene does, which isn't a preview. */
const startSceneWithSound = (sound: typeof fire) => natureSoundPlayer.startPlayback(sound);

/** Gives the app time to close the screen by mistake. */
const waitForPossibleClose = () => new Promise((resolve) => setTimeout(resolve));

/** Returns the title of the sound that is playing. */
function getPlayingSound() {
  const { activeTrack, isPlaying } = soundPlayer.getState();
  return isPlaying && activeTrack ? activeTrack.title : null;
}

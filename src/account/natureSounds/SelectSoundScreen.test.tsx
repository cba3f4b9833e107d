import { beforeEach, describe, expect, it, vi } from 'vitest';
import { TestScreens } from '#/control/testing/TestScreens';
import { natureSounds } from '#/core/appConfig/natureSounds';
import { appActions, getConfig } from '#/core/appSlice';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute, Route } from '#/core/navigation/routes';
import { dispatch, getState } from '#/core/store/storeAccess';
import { createDeferred } from '#/devices/testing/createDeferred';
import { button, EmptyScreen, openScreen } from '#/effects/testing/showScreens';
import { pressBackKey } from '#/platform/backKey';
import { soundPlayer } from '#/platform/soundPlayer';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { natureSoundPlayer } from '#/ui/sounds/natureSoundPlayer';
import { SelectSoundScreen } from './SelectSoundScreen';

const downloadMissingSound = vi.hoisted(() => vi.fn(async () => {}));
vi.mock('#/core/appConfig/downloadMissingSound', () => ({ downloadMissingSound }));

const screens = { [Route.TAB]: EmptyScreen, [ModalRoute.SELECT_SOUNDS]: SelectSoundScreen };

/** The phone has no files in this test, so the player loads all sounds from this address. */
const soundURL = new URL(
  '../../../simulated-home/cloud/assets/naturesound/sounds/fire_crackling.mp3',
  import.meta.url,
).href;
const sounds = natureSounds.map((sound) => ({ ...sound, soundURL }));
const fire = sounds.find(({ title }) => title.en === 'Fire Crackling')!;
const winter = sounds.find(({ title }) => title.en === 'Winter')!;

const handleAudioAction = vi.fn();

beforeEach(async () => {
  dispatch(appActions.setConfig({ ...getConfig(getState()), natureSounds: sounds }));
  soundPlayer.reset();
  vi.clearAllMocks();
  renderInKit(<TestScreens screens={screens} />);
  await expect.poll(() => navigationRef.isReady()).toBe(true);
});

describe('a preview', () => {
  beforeEach(async () => {
    navigate(ModalRoute.SELECT_SOUNDS, { handleAudioAction });
    await button('Fire Crackling').click();
    await expect.poll(getPlayingSound).toBe('Fire Crackling');
  });

  it('can be paused and resumed', async () => {
    await button('pause').click();
    await expect.poll(getPlayingSound).toBeNull();

    await button('play').click();
    await expect.poll(getPlayingSound).toBe('Fire Crackling');
  });

  it('ends when the user leaves the screen, and selects nothing', async () => {
    pressBackKey();

    await expect.poll(openScreen).toBe(Route.TAB);
    await expect.poll(getPlayingSound).toBeNull();
    expect(handleAudioAction).not.toHaveBeenCalled();
  });
});

it('doesn’t stop the sound of a scene when the screen is closed', async () => {
  navigate(ModalRoute.SELECT_SOUNDS, { handleAudioAction });
  await button('Winter').click();
  await natureSoundPlayer.startPlayback(fire);

  await button('close').click();

  await expect.poll(openScreen).toBe(Route.TAB);
  expect(getPlayingSound()).toBe('Fire Crackling');
});

it('deselects the selected sound with another tap', async () => {
  navigate(ModalRoute.SELECT_SOUNDS, { handleAudioAction, selectedSound: winter });

  await button('Winter').click();
  await button('Save').click();

  await expect.poll(openScreen).toBe(Route.TAB);
  expect(handleAudioAction).toHaveBeenCalledExactlyOnceWith(undefined);
});

it('passes a saved sound on before it is downloaded, and closes no other screen after the download', async () => {
  const download = createDeferred();
  downloadMissingSound.mockReturnValueOnce(download.promise);
  navigate(ModalRoute.SELECT_SOUNDS, { handleAudioAction });
  await button('Winter').click();

  await button('Save').click();
  expect(handleAudioAction).toHaveBeenCalledExactlyOnceWith(winter);
  expect(getPlayingSound()).toBeNull();
  expect(openScreen()).toBe(ModalRoute.SELECT_SOUNDS);

  await button('close').click();
  navigate(ModalRoute.SELECT_SOUNDS, { handleAudioAction });
  download.resolve();
  // Lets the first screen close, if it does.
  await new Promise((resolve) => setTimeout(resolve));
  expect(openScreen()).toBe(ModalRoute.SELECT_SOUNDS);
});

/** Returns the title of the sound that is playing. */
function getPlayingSound() {
  const { activeTrack, isPlaying } = soundPlayer.getState();
  return isPlaying && activeTrack ? activeTrack.title : null;
}

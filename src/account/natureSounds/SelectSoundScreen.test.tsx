import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { TestScreens } from '#/control/testing/TestScreens';
import { natureSounds } from '#/core/appConfig/natureSounds';
import { appActions, getConfig } from '#/core/appSlice';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute, Route } from '#/core/navigation/routes';
import { dispatch, getState } from '#/core/store/storeAccess';
import { pressBackKey } from '#/platform/backKey';
import { soundPlayer } from '#/platform/soundPlayer';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { natureSoundPlayer } from '#/ui/sounds/natureSoundPlayer';
import { SelectSoundScreen } from './SelectSoundScreen';

const download = vi.hoisted(() => vi.fn(async () => {}));
vi.mock('#/core/appConfig/downloadMissingSound', () => ({ downloadMissingSound: download }));

const screens = { [Route.TAB]: () => null, [ModalRoute.SELECT_SOUNDS]: SelectSoundScreen };
const handleAudioAction = vi.fn();
const button = (name: string) => page.getByRole('button', { name, exact: true });
const routeIs = (name: string) => expect.poll(() => navigationRef.getCurrentRoute()?.name).toBe(name);
const playingTitle = () => {
  const { activeTrack, isPlaying } = soundPlayer.getState();
  return isPlaying && activeTrack?.title;
};

/** The phone has no files in this test, so the player loads the sound from its address. */
const soundURL = new URL(
  '../../../simulated-home/cloud/assets/naturesound/sounds/fire_crackling.mp3',
  import.meta.url,
).href;
const sounds = natureSounds.map((sound) => ({ ...sound, soundURL }));
const fire = sounds.find(({ id }) => id === 8)!;
const winter = sounds.find(({ id }) => id === 12)!;

beforeEach(async () => {
  dispatch(appActions.setConfig({ ...getConfig(getState()), natureSounds: sounds }));
  soundPlayer.reset();
  vi.clearAllMocks();
  renderInKit(<TestScreens screens={screens} />);
  await expect.poll(() => navigationRef.isReady()).toBe(true);
});

test('a preview can be paused and resumed, and ends when the user leaves the screen', async () => {
  navigate(ModalRoute.SELECT_SOUNDS, { handleAudioAction });
  await button('Fire Crackling').click();
  await expect.poll(playingTitle).toBe('Fire Crackling');
  await button('pause').click();
  await expect.poll(playingTitle).toBe(false);
  await button('play').click();
  await expect.poll(playingTitle).toBe('Fire Crackling');
  pressBackKey();
  await routeIs(Route.TAB);
  await expect.poll(playingTitle).toBe(false);
  expect(handleAudioAction).not.toHaveBeenCalled();
});

test('closing the screen doesn’t stop the sound of a scene', async () => {
  navigate(ModalRoute.SELECT_SOUNDS, { handleAudioAction });
  await button('Winter').click();
  await natureSoundPlayer.startPlayback(fire);
  await button('close').click();
  await routeIs(Route.TAB);
  expect(playingTitle()).toBe('Fire Crackling');
});

test('a second tap deselects a sound', async () => {
  navigate(ModalRoute.SELECT_SOUNDS, { handleAudioAction, selectedSound: winter });
  await button('Winter').click();
  await button('Save').click();
  await routeIs(Route.TAB);
  expect(handleAudioAction.mock.calls).toEqual([[undefined]]);
});

test('passes the sound on at once, and closes no other screen after the download', async () => {
  let finish = () => {};
  download.mockReturnValueOnce(new Promise<void>((resolve) => (finish = resolve)));
  navigate(ModalRoute.SELECT_SOUNDS, { handleAudioAction });
  await button('Winter').click();
  await button('Save').click();
  expect(handleAudioAction.mock.calls).toEqual([[winter]]);
  expect(playingTitle()).toBe(false);
  await routeIs(ModalRoute.SELECT_SOUNDS);
  await button('close').click();
  navigate(ModalRoute.SELECT_SOUNDS, { handleAudioAction });
  finish();
  await routeIs(ModalRoute.SELECT_SOUNDS);
});

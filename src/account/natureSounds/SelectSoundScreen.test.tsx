import { beforeEach, describe, expect, it, vi } from 'vitest';
import { untilIdle } from '#/core/testing/untilIdle';
import { button } from '#/effects/testing/showScreens';
import { pressBackKey } from '#/platform/backKey';
import { getPlayingSound, getScreen, openSoundApp, winter } from './testing/openSoundApp';

vi.mock('#/core/appConfig/downloadMissingSound', { spy: true }); // `app` decides when downloads end

let app: Awaited<ReturnType<typeof openSoundApp>>;
beforeEach(async () => {
  app = await openSoundApp();
});

describe('a tap on a sound plays a preview, which', () => {
  beforeEach(async () => {
    app.openListOfSounds();
    await app.playPreview('Fire Crackling');
  });

  it('can be paused and resumed', async () => {
    await button('pause').click();
    await expect.poll(getPlayingSound).toBeNull();

    await button('play').click();
    await expect.poll(getPlayingSound).toBe('Fire Crackling');
  });

  it('ends when the user leaves the list without saving', async () => {
    pressBackKey();

    await expect.poll(getScreen).toBe('home');
    await expect.poll(getPlayingSound).toBeNull();
    expect(app.onSave).not.toHaveBeenCalled();
  });

  it('is replaced by the sound of a scene, which continues when the user leaves the list', async () => {
    await app.startSceneWithSound(winter); // chosen earlier, but its lamp was slow
    await expect.poll(getPlayingSound).toBe('Winter');

    await button('close').click();

    await expect.poll(getScreen).toBe('home');
    expect(getPlayingSound()).toBe('Winter');
  });
});

it('another tap on the selected sound deselects it', async () => {
  app.openListOfSounds(winter);

  await button('Winter').click();
  await button('Save').click();

  await expect.poll(getScreen).toBe('home');
  expect(app.onSave).toHaveBeenCalledExactlyOnceWith(undefined);
});

describe('the download of a saved sound', () => {
  let download: ReturnType<typeof app.delayDownload>;
  beforeEach(async () => {
    download = app.delayDownload();
    app.openListOfSounds();
    await app.playPreview('Winter');
    await button('Save').click();
  });

  it('delays neither the selection of the sound nor the end of its preview', () => {
    expect(app.onSave).toHaveBeenCalledExactlyOnceWith(winter);
    expect(getPlayingSound()).toBeNull();
  });

  it('keeps the list open until it has ended', async () => {
    await untilIdle();
    expect(getScreen()).toBe('list of sounds');

    download.resolve();

    await expect.poll(getScreen).toBe('home');
  });

  it('doesn’t close a list that the user has opened again in the meantime', async () => {
    await button('close').click();
    await expect.poll(getScreen).toBe('home');
    app.openListOfSounds();

    download.resolve();

    await untilIdle();
    expect(getScreen()).toBe('list of sounds');
  });
});

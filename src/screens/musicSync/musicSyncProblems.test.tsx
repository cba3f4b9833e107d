/*
 * Each test breaks one condition in a home where Music Sync otherwise works, then opens the screen
 * and looks for the text that names the problem. The network, the microphone or the lamp's
 * connection is changed before the screen opens.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { openTestControls } from '#/control/testing/openTestControls';
import { wifiActions } from '#/devices/wifiSlice';
import { createHomeForMusicSync, openMusicSync } from './testing/musicSyncScreen';
import { phoneMicrophone, repairMicrophone } from './testing/phoneMicrophone';

// The app and these tests thereby share one `phoneMicrophone` object, so setting `access` in a
// test changes what the app is told.
vi.mock('#/platform/microphone', () => import('./testing/phoneMicrophone'));

describe('the Music Sync screen says', () => {
  let home: ReturnType<typeof openTestControls>;
  beforeEach(() => {
    // That object outlives a test, so a 'forbidden' left by one test would otherwise reach the
    // next.
    repairMicrophone();
    home = createHomeForMusicSync();
  });

  it('that the phone has no Wi-Fi', async () => {
    home.store.dispatch(wifiActions.setNetState({ type: 'cellular' }));

    await openMusicSync(home);

    await expectText('No Wi-Fi');
  });

  it('that the app may not use the microphone', async () => {
    phoneMicrophone.access = 'forbidden';

    await openMusicSync(home);

    await expectText('No access to the microphone');
  });

  it('that the phone has no microphone', async () => {
    phoneMicrophone.access = 'no microphone';

    await openMusicSync(home);

    await expectText('Music Sync is not supported on this device');
  });

  it('that the lamp is offline', async () => {
    home.connect('lamp', { status: 'offline' });

    await openMusicSync(home);

    await expectText('Lamps not reachable');
  });

  it('that the lamp isn’t in the phone’s Wi-Fi', async () => {
    home.connect('lamp', { type: 'cloud' });

    await openMusicSync(home);

    await expectText('No lamp in your Wi-Fi');
  });

  // The tests run after the describe body has finished, so they can call this although it is
  // defined below them.
  const expectText = (text: string) => expect.element(page.getByText(text, { exact: true })).toBeVisible();
});

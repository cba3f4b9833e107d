import type { UnknownAction } from '@reduxjs/toolkit';
import { beforeEach, describe, expect, it } from 'vitest';
import { dispatch, getState } from '#/core/store/storeAccess';
import { musicSyncActions } from '#/devices/effects/musicSyncSlice';
import { createPhone, receiveFromOtherPhone } from '../testing/createPhone';

/** What the phone has dispatched since the start of the test. */
let actions: UnknownAction[];
beforeEach(() => {
  actions = createPhone();
});

describe('the music settings of another phone', () => {
  const receiveMusic = (music: object) => receiveFromOtherPhone({ configuration: { music } });

  it('change nothing if they are the same as here', () => {
    // This phone has had these settings since its first start.
    receiveMusic({ isMusicSyncEnabled: true, microphoneSensitivity: 'high', broadcastPort: 65_501 });

    expect(actions).toEqual([]);
  });

  it('turn music sync off and its sensitivity to high if these values are missing', () => {
    dispatch(musicSyncActions.setIsEnabled(true));
    dispatch(musicSyncActions.updateAudioStreamSensitity('low'));

    receiveMusic({ broadcastPort: 65_000 });

    expect(getState().musicSync).toMatchObject({
      isEnabled: false,
      audioStream: { sensitivity: 'high' },
      network: { broadcastPort: 65_000 },
    });
  });

  it('make this phone send its music to the new port', () => {
    receiveMusic({ broadcastPort: 65_000 });

    // Music sync opens its socket again after this action.
    expect(actions.at(-1)).toMatchObject({ type: 'signal/audioStreamConfig', payload: { port: 65_000 } });
  });
});

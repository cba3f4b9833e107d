import type { UnknownAction } from '@reduxjs/toolkit';
import { beforeEach, describe, expect, it } from 'vitest';
import { appActions } from '#/core/appSlice';
import { dispatch, getState } from '#/core/store/storeAccess';
import { musicSyncActions } from '#/devices/effects/musicSyncSlice';
import { createPhone, receiveFromOtherPhone } from '../testing/createPhone';
import { applyCloudSettings } from './applySettings';

/*
 * Other phones send their changes directly to this one (`receiveFromOtherPhone`). This phone also reads all settings
 * from the cloud (`applyCloudSettings`). Only the cloud may change the voice assistant and the Wi-Fi.
 */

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

describe('the voice assistant and the Wi-Fi', () => {
  const configuration = { isAlexaLinked: true, ssid: 'Home' };
  const stored = () => ({ isAlexaLinked: getState().app.isAlexaLinked, ssid: getState().wifi.ssid });

  it('are not accepted from another phone', () => {
    receiveFromOtherPhone({ configuration });

    expect(stored()).toEqual({ isAlexaLinked: false, ssid: '' });
  });

  it('are accepted from the cloud', () => {
    applyCloudSettings({ configuration });

    expect(stored()).toEqual({ isAlexaLinked: true, ssid: 'Home' });
  });

  it('stay as they are if a later answer of the cloud doesn’t mention them', () => {
    applyCloudSettings({ configuration }); // the first answer after the login
    applyCloudSettings({ configuration: {} });

    expect(stored()).toEqual({ isAlexaLinked: true, ssid: 'Home' });
  });
});

it('the voice assistant is unlinked if it is no longer linked in the cloud', () => {
  applyCloudSettings({ configuration: { isAlexaLinked: true } });
  applyCloudSettings({ configuration: { isAlexaLinked: false } });

  expect(getState().app.isAlexaLinked).toBe(false);
});

it('after a login, the previous user’s voice assistant is unlinked even if the cloud’s answer doesn’t mention one', () => {
  dispatch(appActions.setIsAlexaLinkedWithoutSync(true)); // left over from the previous user
  applyCloudSettings({ configuration: {} }); // the first answer after the new user's login

  expect(getState().app.isAlexaLinked).toBe(false);
});

it('the name of the Wi-Fi stays if it is empty in the cloud', () => {
  applyCloudSettings({ configuration: { ssid: 'Home' } });
  applyCloudSettings({ configuration: { ssid: '' } });

  expect(getState().wifi.ssid).toBe('Home');
});

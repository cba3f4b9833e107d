import type { UnknownAction } from '@reduxjs/toolkit';
import { beforeEach, describe, expect, it } from 'vitest';
import { accountActions } from '#/core/account/accountSlice';
import { dispatch, getState } from '#/core/store/storeAccess';
import { createPhoneStore, receiveFromOtherPhone } from '../testing/createPhoneStore';
import { applyCloudSettings } from './applySettings';

const receiveFromCloud = (configuration: object) => applyCloudSettings({ configuration });

/** The actions that the app has dispatched during the test. */
let actions: UnknownAction[];
beforeEach(() => {
  ({ actions } = createPhoneStore());
});

it('another phone can change the music settings, but neither the voice assistant nor the name of the Wi-Fi', () => {
  receiveFromOtherPhone({
    configuration: { music: { microphoneSensitivity: 'low' }, isAlexaLinked: true, ssid: 'Home' },
  });

  expect(getState().musicSync.audioStream.sensitivity).toBe('low');
  expect(getState().app.isAlexaLinked).toBe(false);
  expect(getState().wifi.ssid).toBe('');
});

describe('the voice assistant', () => {
  it('is linked and unlinked by the cloud', () => {
    receiveFromCloud({ isAlexaLinked: true });
    expect(getState().app.isAlexaLinked).toBe(true);

    receiveFromCloud({ isAlexaLinked: false });
    expect(getState().app.isAlexaLinked).toBe(false);
  });

  it('stays linked if the cloud doesn’t mention it again', () => {
    receiveFromCloud({ isAlexaLinked: true });
    receiveFromCloud({});

    expect(getState().app.isAlexaLinked).toBe(true);
  });

  it('of the previous user is unlinked if the cloud doesn’t mention one for the next user', () => {
    receiveFromCloud({ isAlexaLinked: true });

    dispatch(accountActions.logout());
    receiveFromCloud({}); // after the next login

    expect(getState().app.isAlexaLinked).toBe(false);
  });
});

describe('the name of the Wi-Fi', () => {
  it.each([
    ['doesn’t mention it again', {}],
    ['later sends an empty one', { ssid: '' }],
  ])('stays if the cloud %s', (_, laterConfiguration) => {
    receiveFromCloud({ ssid: 'Home' });
    receiveFromCloud(laterConfiguration);

    expect(getState().wifi.ssid).toBe('Home');
  });
});

describe('the music settings of another phone', () => {
  const receiveMusic = (music: object) => receiveFromOtherPhone({ configuration: { music } });

  it('change nothing if they are the same as here', () => {
    // This phone has had these settings since its first start.
    receiveMusic({ isMusicSyncEnabled: true, microphoneSensitivity: 'high', broadcastPort: 65_501 });

    expect(actions).toEqual([]);
  });

  it('turn music sync off and its sensitivity to high if these values are missing', () => {
    receiveMusic({ isMusicSyncEnabled: true, microphoneSensitivity: 'low' });
    receiveMusic({ broadcastPort: 65_000 });

    expect(getState().musicSync).toMatchObject({
      isEnabled: false,
      audioStream: { sensitivity: 'high' },
    });
  });

  it('make this phone send its music to the new port', () => {
    receiveMusic({ broadcastPort: 65_000 });

    expect(getState().musicSync.network.broadcastPort).toBe(65_000);
    const restarts = actions.filter(({ type }) => type === 'signal/audioStreamConfig');
    expect(restarts).toMatchObject([{ payload: { port: 65_000 } }]); // music sync opens its socket again
    // Music sync reads the port from the store, so the port has to be stored before the restart.
    expect(actions.at(-1)).toBe(restarts[0]);
  });
});

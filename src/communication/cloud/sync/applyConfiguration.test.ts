import { beforeEach, describe, expect, it } from 'vitest';
import { accountActions } from '#/core/account/accountSlice';
import { dispatch, getState } from '#/core/store/storeAccess';
import { createPhone, receiveFromOtherPhone } from '../testing/createPhone';
import { applyCloudSettings } from './applySettings';

const receiveFromCloud = (configuration: object) => applyCloudSettings({ configuration });
const isVoiceAssistantLinked = () => getState().app.isAlexaLinked;
const wifiName = () => getState().wifi.ssid;
const musicPort = () => getState().musicSync.network.broadcastPort;

beforeEach(() => void createPhone());

it('another phone can change the music settings, but neither the voice assistant nor the name of the Wi-Fi', () => {
  receiveFromOtherPhone({
    configuration: { music: { broadcastPort: 65_000 }, isAlexaLinked: true, ssid: 'Home' },
  });

  expect(musicPort()).toBe(65_000);
  expect(isVoiceAssistantLinked()).toBe(false);
  expect(wifiName()).toBe('');
});

describe('the voice assistant', () => {
  it('is linked and unlinked by the cloud', () => {
    receiveFromCloud({ isAlexaLinked: true });
    expect(isVoiceAssistantLinked()).toBe(true);

    receiveFromCloud({ isAlexaLinked: false });
    expect(isVoiceAssistantLinked()).toBe(false);
  });

  it('stays linked if the cloud doesn’t mention it again', () => {
    receiveFromCloud({ isAlexaLinked: true });
    receiveFromCloud({});

    expect(isVoiceAssistantLinked()).toBe(true);
  });

  it('of the previous user is unlinked if the cloud doesn’t mention one for the next user', () => {
    receiveFromCloud({ isAlexaLinked: true });

    dispatch(accountActions.logout());
    receiveFromCloud({}); // after the next login

    expect(isVoiceAssistantLinked()).toBe(false);
  });
});

describe('the name of the Wi-Fi', () => {
  it.each([
    ['doesn’t mention it again', {}],
    ['later sends an empty one', { ssid: '' }],
  ])('stays if the cloud %s', (_, laterConfiguration) => {
    receiveFromCloud({ ssid: 'Home' });
    receiveFromCloud(laterConfiguration);

    expect(wifiName()).toBe('Home');
  });
});

import { beforeEach, describe, expect, it } from 'vitest';
import { appActions } from '#/core/appSlice';
import { dispatch, getState } from '#/core/store/storeAccess';
import { createPhone, receiveFromOtherPhone } from '../testing/createPhone';
import { applyCloudSettings } from './applySettings';

// Other phones send their changes directly to this one. It also reads all settings from the cloud, and only the cloud may
// change these two.

beforeEach(() => void createPhone());

describe('the voice assistant', () => {
  const isLinked = () => getState().app.isAlexaLinked;

  it('can’t be linked by another phone', () => {
    receiveFromOtherPhone({ configuration: { isAlexaLinked: true } });

    expect(isLinked()).toBe(false);
  });

  it('is linked and unlinked by the cloud', () => {
    applyCloudSettings({ configuration: { isAlexaLinked: true } });
    expect(isLinked()).toBe(true);

    applyCloudSettings({ configuration: { isAlexaLinked: false } });
    expect(isLinked()).toBe(false);
  });

  it('of the previous user is unlinked if the first answer after a login doesn’t mention one', () => {
    dispatch(appActions.setIsAlexaLinkedWithoutSync(true)); // by the previous user
    applyCloudSettings({ configuration: {} });

    expect(isLinked()).toBe(false);
  });

  it('stays linked if a later answer doesn’t mention it', () => {
    applyCloudSettings({ configuration: { isAlexaLinked: true } });
    applyCloudSettings({ configuration: {} });

    expect(isLinked()).toBe(true);
  });
});

describe('the name of the Wi-Fi', () => {
  const wifiName = () => getState().wifi.ssid;

  it('can’t be changed by another phone', () => {
    receiveFromOtherPhone({ configuration: { ssid: 'Home' } });

    expect(wifiName()).toBe('');
  });

  it.each([
    ['missing', {}],
    ['empty', { ssid: '' }],
  ])('stays if it is %s in a later answer of the cloud', (_, configuration) => {
    applyCloudSettings({ configuration: { ssid: 'Home' } });
    applyCloudSettings({ configuration });

    expect(wifiName()).toBe('Home');
  });
});

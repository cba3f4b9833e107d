import { getIsAlexaLinked, getIsVanteriBlackSkinUser } from '#/core/appSlice';
import type { StoreState } from '#/core/store/storeAccess';
import {
  getIsMusicEnabled,
  getMusicSyncAudioStreamSensitivity,
  getMusicSyncBroadcastPort,
} from '#/devices/effects/musicSyncSlice';
import { getSsid } from '#/devices/wifiSlice';
import type { CloudConfiguration } from './settingsDocument';

export const configurationOf = (state: StoreState) =>
  ({
    isAlexaLinked: getIsAlexaLinked(state),
    isVanteriBlackSkinUser: getIsVanteriBlackSkinUser(state),
    locale: 'de|en',
    ssid: getSsid(state),
    music: {
      isMusicSyncEnabled: getIsMusicEnabled(state),
      microphoneSensitivity: getMusicSyncAudioStreamSensitivity(state),
      broadcastPort: getMusicSyncBroadcastPort(state),
    },
  }) satisfies CloudConfiguration;

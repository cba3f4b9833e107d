import { getAccountToken } from '#/core/account/accountSlice';
import { logS } from '#/core/logging/log';
import { logger } from '#/core/logging/logger';
import { addTrace } from '#/core/logging/trace';
import { dispatch, getState, type StoreState, subscribeToStore } from '#/core/store/storeAccess';
import { getOnboardingMode } from '#/devices/connectionsSlice';
import { getAllDevices } from '#/devices/devicesSlice';
import { getNetStateType, getSsid } from '#/devices/wifiSlice';
import { getWifiName } from '#/platform/network';
import { DisconnectReason } from '../clients/disconnectReason';
import { useConnectionStore } from '../connections/connectionStore';
import { connectionTimeouts } from '../connectionTimeouts';
import { repeatBroadcastSignal } from '../discovery/broadcastSagas';
import { mdnsDiscoveryService } from '../discovery/mdnsDiscoveryService';

const TAG = 'ConnectionProvider';

/** Returns the values that affect the search for devices. If any of them changes, the network is checked again. */
const readSituation = (state: StoreState) => ({
  token: getAccountToken(state),
  deviceCount: getAllDevices(state).length,
  netStateType: getNetStateType(state),
  onboardingMode: getOnboardingMode(state),
  ssid: getSsid(state),
});
type Situation = ReturnType<typeof readSituation>;

const isSame = (one: Situation, other: Situation): boolean =>
  (Object.keys(one) as (keyof Situation)[]).every((key) => one[key] === other[key]);

/** Searches for devices when the phone comes home, and connects them through the cloud when it leaves. */
export function followHomeNetwork(): () => void {
  let situation = readSituation(getState());
  let calling: ReturnType<typeof setTimeout> | undefined;
  let isStopped = false;

  async function handleSwitch(): Promise<void> {
    clearTimeout(calling);
    const { token, deviceCount, netStateType, onboardingMode, ssid } = situation;
    const seen = situation;
    addTrace(TAG, { title: 'handleSwitch invoked', data: { netStateType } });
    if (deviceCount === 0) return;
    if (netStateType !== 'wifi') {
      logger.log(TAG, 'NET CHANGE');
      const { refreshAllConnectionsAfterWifiSwitch } = useConnectionStore.getState();
      return refreshAllConnectionsAfterWifiSwitch(DisconnectReason.WIFI_SWITCH);
    }
    const name = await getWifiName();
    if (!name || name !== ssid || seen !== situation || isStopped) return;
    if (token) {
      if (onboardingMode === 'listening') mdnsDiscoveryService.scanNetworkUntilStopCommand();
      else mdnsDiscoveryService.scanNetworkWithTimeOut(connectionTimeouts.scanAfterReturn);
    }
    calling = setTimeout(
      () => dispatch(repeatBroadcastSignal({ repeat: 15, interval: connectionTimeouts.call })),
      connectionTimeouts.callAfterReturn,
    );
  }

  // Fails if the name of the Wi-Fi can't be read. Then there is no way to tell whether the phone is at home.
  const look = () => void handleSwitch().catch((error) => logS(TAG, 'handleSwitch', error));
  look();
  const stop = subscribeToStore(() => {
    const now = readSituation(getState());
    if (isSame(now, situation)) return;
    situation = now;
    look();
  });
  return () => {
    stop();
    isStopped = true;
    clearTimeout(calling);
  };
}

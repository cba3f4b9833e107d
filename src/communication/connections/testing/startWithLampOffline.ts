import { isDeepStrictEqual } from 'node:util';
import type { DeviceClient } from '../../clients/deviceClient';
import { beginHandshake, confirmLink, connectAtHome, handleLinkEnd } from '../connectionRules';
import { useConnectionStore } from '../connectionStore';

const ADDRESS = '127.0.20.1';
const { getConnection, setConnection, setAllConnections } = useConnectionStore.getState();

/** Creates a client, which sends the lamp's commands over one connection. */
const createClient = () =>
  ({ device: { localDeviceId: 'lamp' }, release: () => {} }) as unknown as DeviceClient;

/** Starts without connections. Returns a lamp, which can connect at home and through the cloud. */
export function startWithLampOffline() {
  setAllConnections({});
  let latestAtHome: DeviceClient | undefined;
  const inCloud = createClient();

  return {
    /** Begins to connect at home. `fail` ends this attempt. */
    beginHandshake: () => ({ fail: beginHandshake('lamp', ADDRESS) }),

    /** Completes a connection at home. `end` resolves to whether the app searches for another connection. */
    connectAtHome() {
      const client = createClient();
      latestAtHome = client;
      connectAtHome(client, ADDRESS);
      return {
        async end(): Promise<boolean> {
          let isSearching = false;
          await handleLinkEnd(client, async () => {
            isSearching = true;
          });
          return isSearching;
        },
      };
    },

    /** The cloud has the lamp, but can't reach it at the moment. */
    loseConnectionToCloud: () =>
      setConnection({ localDeviceId: 'lamp', type: 'cloud', status: 'offline', client: inCloud }),
    answerThroughCloud: () => confirmLink(inCloud),

    /** Returns the lamp's connection in words. Throws if it isn't the latest one, or has other values. */
    connection(): 'none' | 'connecting' | 'connected at home' | 'connected through the cloud' {
      const record = getConnection('lamp');
      if (!record) return 'none';
      if (record.status === 'connecting') return 'connecting';
      const { client, ...values } = record;
      const connected = { localDeviceId: 'lamp', status: 'connected' };
      const atHome = { ...connected, type: 'local', ipAddress: ADDRESS };
      if (client === latestAtHome && isDeepStrictEqual(values, atHome)) return 'connected at home';
      const throughCloud = { ...connected, type: 'cloud' };
      if (client === inCloud && isDeepStrictEqual(values, throughCloud)) return 'connected through the cloud';
      throw new Error(`Unexpected connection: ${JSON.stringify(values)}`);
    },
  };
}

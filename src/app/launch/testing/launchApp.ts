import { onTestFinished, vi } from 'vitest';
import { mdnsDiscoveryService } from '#/communication/discovery/mdnsDiscoveryService';
import { accountSlice } from '#/core/account/accountSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { connectionsSlice } from '#/devices/connectionsSlice';
import { devicesSlice } from '#/devices/devicesSlice';
import { wifiActions, wifiSlice } from '#/devices/wifiSlice';
import { launchDevices } from '../launchDevices';

interface Options {
  network?: 'Wi-Fi' | 'mobile data';
  cloud?: 'works' | 'is down';
}

/** Launches the app for a user who is logged in. From then on, the time passes only when the test lets it pass. */
export function launchApp({ network = 'Wi-Fi', cloud = 'works' }: Options = {}) {
  vi.useFakeTimers();
  const startTime = Date.now();
  const events: { seconds: number; event: string }[] = [];
  const note = (event: string) => {
    events.push({ seconds: (Date.now() - startTime) / 1000, event });
  };

  const search = vi
    .spyOn(mdnsDiscoveryService, 'scanNetworkWithTimeOut')
    .mockImplementation((time = 0) => note(`search for ${time / 1000} s`));
  const store = createTestStore([accountSlice, connectionsSlice, devicesSlice, wifiSlice], ({ type }) => {
    // Other parts of the app do the work when they receive these two actions.
    if (type === 'signal/configUpdate') note('load product configurations');
    else if (type === 'signal/deviceIpUpdate') note('read device addresses');
    else note(type);
  });
  if (network === 'mobile data') store.dispatch(wifiActions.setNetState({ type: 'cellular' }));
  events.length = 0;

  const stop = launchDevices({
    async initiateCloudConnections() {
      note('refresh cloud connections');
      if (cloud === 'is down') throw new Error('The cloud is down');
    },
    enableCloudConnectionOnAllDevices: async () => note('register new devices'),
  });
  onTestFinished(() => {
    stop();
    search.mockRestore();
    vi.useRealTimers();
  });

  return {
    /** Lets some seconds pass, and logs the user out. After this, `watch` returns only what happens after the logout. */
    async logOut({ after }: { after: number }) {
      await vi.advanceTimersByTimeAsync(after * 1000);
      stop();
      events.length = 0;
    },

    /**
     * Lets the time pass until the second `to`. Returns what the app did from the second `from` on, such as
     * "2 s: search for 2 s". What happens at the second `to` itself isn't included.
     */
    async watch({ from, to }: { from: number; to: number }): Promise<string[]> {
      await vi.advanceTimersByTimeAsync(startTime + to * 1000 - 1 - Date.now());
      return events
        .filter(({ seconds }) => seconds >= from)
        .map(({ seconds, event }) => `${seconds} s: ${event}`);
    },
  };
}

import { ageOf, sleep } from '#/core/time';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { DeviceClient } from '../clients/deviceClient';
import { useCloudHealthCheckStore } from '../cloud/api/cloudHealthCheck';
import { isAway } from '../connections/connection';
import { findLinkAtHome } from '../connections/connectionRules';
import { useConnectionStore } from '../connections/connectionStore';
import { connectionTimeouts } from '../connectionTimeouts';
import { answersOver, answersThroughCloud } from './isStillInUse';

const { getConnection } = useConnectionStore.getState();

/**
 * Whether the device still answers over this link. It is pinged twice, because data that was received before the device
 * left, but not read yet, would count as the first answer.
 */
async function isAlive(link: DeviceClient): Promise<boolean> {
  const isAnswered = async () => (await answersOver(link)) && answersOver(link);
  // A peer that keeps sending other data gets no extra time to answer.
  return Promise.race([isAnswered(), sleep(2 * connectionTimeouts.pong).then(() => false)]);
}

/**
 * Guards against relays. Anyone on the Wi-Fi can call a lamp as phones do, connect to the phone in the lamp's name, and
 * pass on the messages of both. The real lamp proves its key through the relay, which can then withhold the user's
 * commands, or deliver them at night. But a lamp has only one address at a time, so if it answers over links from two
 * addresses, one of them is a relay. There is no way to tell which, so both links are closed, and the lamp is reached
 * through the cloud for a while.
 *
 * `callDevices` is called when lamps may connect at home again.
 */
export function createMitmDetector(callDevices: () => void) {
  /** The lamps whose messages may pass through a relay, and when that was first noticed. */
  const suspectedSince = new Map<string, number>();

  async function switchToCloud(existing: DeviceClient): Promise<void> {
    const { localDeviceId } = existing.device;
    const since = Date.now();
    suspectedSince.set(localDeviceId, since);
    // Keep the link until the cloud reaches the lamp, so that the lamp doesn't become unreachable.
    while (!(await answersThroughCloud(existing.device))) {
      await sleep(connectionTimeouts.returnCheck);
      const isOver =
        findLinkAtHome(localDeviceId) !== existing || suspectedSince.get(localDeviceId) !== since;
      if (isOver) return;
    }
    existing.disconnect();
    setTimeout(callDevices, connectionTimeouts.relaySuspicion);
  }

  return {
    /**
     * Whether a lamp that may have been relayed is refused at home for now. It isn't refused
     * - while the cloud can't reach it,
     * - while it is being set up again, because it gets new keys,
     * - while there is a link at home in its name. If that link is a relay, a link from the lamp itself reveals it.
     */
    isSuspected({ localDeviceId, onboardingComplete }: DeviceRecord): boolean {
      const since = suspectedSince.get(localDeviceId);
      if (since === undefined || !onboardingComplete || findLinkAtHome(localDeviceId)) return false;
      const isReached =
        useCloudHealthCheckStore.getState().isConnected && !isAway(getConnection(localDeviceId)?.status);
      return isReached && ageOf(since) < connectionTimeouts.relaySuspicion;
    },

    /** Whether the lamp, which has just proved its identity at this address, also answers at another address. */
    async answersElsewhere(localDeviceId: string, ipAddress: string): Promise<boolean> {
      for (;;) {
        const existing = findLinkAtHome(localDeviceId);
        if (!existing || getConnection(localDeviceId)?.ipAddress === ipAddress) return false;
        if (await isAlive(existing)) {
          void switchToCloud(existing);
          return true;
        }
        // If another link has replaced the existing one in the meantime, check the new link, too.
        if (findLinkAtHome(localDeviceId) === existing) return false;
      }
    },
  };
}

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
 * Detects relays. Anyone on the Wi-Fi can call a lamp as phones do, connect to the phone in the lamp's name, and pass
 * on the messages of both. The lamp's key doesn't prevent this, because the real lamp answers through the relay. The
 * relay can then withhold the user's commands, or deliver them hours later.
 *
 * But a lamp has only one address at a time. If it answers over links from two addresses, one of them is a relay. There
 * is no way to tell which, so both links are closed, and the lamp is reached through the cloud for a while.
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
     * Whether to refuse a lamp's connections at home for now, because they may come from a relay. They are accepted
     * - while the cloud can't reach the lamp,
     * - while the lamp is being set up again, because it gets new keys,
     * - while the lamp already has a link at home. If that link is a relay, the lamp's own connection reveals it.
     */
    isSuspected({ localDeviceId, onboardingComplete }: DeviceRecord): boolean {
      const since = suspectedSince.get(localDeviceId);
      if (since === undefined || !onboardingComplete || findLinkAtHome(localDeviceId)) return false;
      const isReached =
        useCloudHealthCheckStore.getState().isConnected && !isAway(getConnection(localDeviceId)?.status);
      return isReached && ageOf(since) < connectionTimeouts.relaySuspicion;
    },

    /** Whether a lamp that has just authenticated from `ipAddress` also answers over a link from another address. */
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

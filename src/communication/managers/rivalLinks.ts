import { ageOf, sleep } from '#/core/time';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { DeviceClient } from '../clients/deviceClient';
import { useCloudHealthCheckStore } from '../cloud/api/cloudHealthCheck';
import { isAway } from '../connections/connection';
import { findLinkAtHome } from '../connections/connectionRules';
import { useConnectionStore } from '../connections/connectionStore';
import { connectionTimes } from '../connectionTimes';
import { answersOver, answersThroughCloud } from './isStillInUse';

const { getConnection } = useConnectionStore.getState();

/**
 * Whether the device still answers over this link. It is asked twice: what had waited on this phone since
 * before the device left counts as the first answer, too.
 */
async function isAlive(link: DeviceClient): Promise<boolean> {
  const isAnswered = async () => (await answersOver(link)) && answersOver(link);
  // Whoever keeps talking without an answer gets no more time than others.
  return Promise.race([isAnswered(), sleep(2 * connectionTimes.pong).then(() => false)]);
}

/**
 * Anybody in the Wi-Fi can call a lamp as phones do, connect to the phone in its name and hand on what both
 * say. The lamp's key proves him right, and he may keep the user's orders, or hand them on at night. But a
 * lamp has one address at a time: where it answers over links from two, somebody stands between. Nobody can
 * say in which, so both end, and the cloud reaches the lamp for a while.
 *
 * `callDevices` is called when lamps may come home again.
 */
export function createRivalWatch(callDevices: () => void) {
  /** The lamps in doubt, and since when. */
  const doubts = new Map<string, number>();

  async function leaveToCloud(former: DeviceClient): Promise<void> {
    const { localDeviceId } = former.device;
    const since = Date.now();
    doubts.set(localDeviceId, since);
    // Without the cloud nobody else would reach the lamp.
    while (!(await answersThroughCloud(former.device))) {
      await sleep(connectionTimes.returnCheck);
      const isOver = findLinkAtHome(localDeviceId) !== former || doubts.get(localDeviceId) !== since;
      if (isOver) return;
    }
    former.disconnect();
    setTimeout(callDevices, connectionTimes.doubt);
  }

  return {
    /**
     * Whether only the cloud may reach the lamp now, and does. One that is set up again has new keys. While
     * somebody is linked in its name, the lamp itself must be able to object.
     */
    isInDoubt({ localDeviceId, onboardingComplete }: DeviceRecord): boolean {
      const since = doubts.get(localDeviceId);
      if (since === undefined || !onboardingComplete || findLinkAtHome(localDeviceId)) return false;
      const isReached =
        useCloudHealthCheckStore.getState().isConnected && !isAway(getConnection(localDeviceId)?.status);
      return isReached && ageOf(since) < connectionTimes.doubt;
    },

    /** Whether the lamp, which has just proved itself at this address, answers at another one as well. */
    async hasRival(localDeviceId: string, ipAddress: string): Promise<boolean> {
      for (;;) {
        const former = findLinkAtHome(localDeviceId);
        if (!former || getConnection(localDeviceId)?.ipAddress === ipAddress) return false;
        if (await isAlive(former)) {
          void leaveToCloud(former);
          return true;
        }
        // Another newcomer may have taken its place meanwhile.
        if (findLinkAtHome(localDeviceId) === former) return false;
      }
    },
  };
}

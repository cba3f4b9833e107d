import { expect, vi } from 'vitest';
import { appActions } from '#/core/appSlice';
import { startTestHome } from '../../../simulated-home/testing/startTestHome';
import { type AppAtHome, startAppAtHome } from './startAppAtHome';
import { startRelay } from './startRelay';

/**
 * Starts an app that controls the "Kitchen lamp". Like all lamps of the first generation, the lamp opens a link to the app
 * at home. The link can freeze, and attackers can relay it.
 */
export async function startKitchenLamp() {
  const home = await startTestHome();
  const times = {
    relaySuspicion: 2_000, // how long the app uses the cloud after an attack, instead of 15 minutes
    linkCheck: 600_000, // so long that no regular check of links runs during a test
    call: 50, // between two of the 15 calls to a lamp, so that the last one comes before `relaySuspicion` is over
  };
  const app = await startAppAtHome(home, { times });
  const lamp = home.device('Kitchen lamp');
  lamp.change({ status: 'off', brightness: { percentage: 100 } });

  const getLink = () => app.connectionOf(lamp.deviceId);
  /** Returns how the app reaches the lamp: over the lamp's own link, the cloud or an attacker. */
  function getRoute(): string | undefined {
    const { type, status, ipAddress } = getLink() ?? {};
    if (status !== 'connected' || type !== 'local') return status === 'connected' ? type : status;
    return ipAddress === lamp.address ? 'own link' : 'attacker';
  }
  const untilAppUses = (route: 'own link' | 'cloud'): Promise<void> =>
    vi.waitFor(() => expect(getRoute()).toBe(route));
  await untilAppUses('own link');

  let otherApp: AppAtHome | undefined;
  let relays = 0;

  /** Lets an attacker connect to the app in the lamp's name, from an address that nothing else uses. */
  async function attackerConnects({ isSlow = false } = {}) {
    const address = `${home.subnet}.${60 + relays++}`;
    const relay = await startRelay(app, { address, lamp, delaysProof: isSlow });
    return {
      /** Completes the connection of a slow attacker. */
      finishConnecting: relay.forwardProof,
      untilRefused: ({ times = 1 } = {}) =>
        vi.waitFor(() => expect(relay.rejections).toBeGreaterThanOrEqual(times)),
      countWithheldCommands: () => relay.withheldMessages,
      leave: relay.stop,
    };
  }

  /** Freezes the link once it has been silent for a second. A link that has just sent something isn't checked. */
  async function linkFreezes(): Promise<void> {
    await vi.waitFor(() => expect(getLink()?.client?.isSilent).toBe(true));
    lamp.atHome.faults.freeze();
  }

  return {
    getLink,
    getRoute,
    untilAppUses,
    dimLamp: (percentage: number) => app.send(lamp, { brightness: { percentage } }),
    /** Somebody presses the lamp's own switch. */
    lampIsTurnedOn: () => lamp.change({ status: 'on' }),
    /** Returns the lamp's brightness in percent, and how the latest command to dim the lamp has arrived. */
    getLampState() {
      const commands = lamp.journal.list('request').filter(({ body }) => 'brightness' in (body as object));
      const { percentage } = lamp.state.brightness as { percentage: number };
      const via = commands.at(-1)?.via;
      return { brightness: percentage, changedOver: via === 'tcp' ? 'own link' : via };
    },

    linkFreezes,
    /** Freezes the link, and waits until the app has noticed this and uses the cloud. */
    async appNoticesFrozenLink(): Promise<void> {
      await linkFreezes();
      lamp.journal.clear(); // By now, the calls of the app's start are over.
      void getLink()!.client!.ping(); // never answered
      await untilAppUses('cloud');
    },
    linkWorksAgain: () => lamp.atHome.faults.thaw(),
    /** Returns how many broadcasts have called the lamp since its link has frozen. */
    countCalls: () =>
      lamp.journal.list('PMR-SYN').filter(({ body }) => String(body).includes(lamp.deviceId)).length,

    /**
     * Connects the lamp to another phone. While a lamp is connected to any phone, it doesn't look for others, and only
     * connects to those that call it.
     */
    async lampStopsLookingForPhones(): Promise<void> {
      otherApp = await startAppAtHome(home);
      await otherApp.untilRoute(lamp, 'local');
    },
    attackerConnects,
    /** Ends the lamp's link, so that the lamp and an attacker connect at the same time. */
    async attackerConnectsTogetherWithLamp(): Promise<void> {
      app.store.dispatch(appActions.setCloudOnly(true)); // both have to wait
      getLink()?.client?.disconnect();
      await attackerConnects();
      app.store.dispatch(appActions.setCloudOnly(false));
    },
    cloudLosesLamp: () =>
      home.cloud.faults.add({ what: `GET /device/${lamp.record.cloudDeviceId}/ping`, status: 504 }),

    async close(): Promise<void> {
      await otherApp?.close();
      await app.close();
      await home.close();
    },
  };
}

export type KitchenLamp = Awaited<ReturnType<typeof startKitchenLamp>>;

import { setTimeout as sleep } from 'node:timers/promises';
import { accountInCloud, cloud, type Phone } from './phonesOfOneCloud';

/** Makes the cloud return something else when phones read the home, until `cloud.faults.clear()` is called. */
export const returnInsteadOfHome = (body: unknown): void =>
  cloud.faults.add({ what: 'GET /settings', status: 200, body });

/**
 * Makes the cloud ignore the changes that phones send on their live channels. So other phones aren't notified, and only
 * uploads change the home in the cloud.
 */
export const ignoreLiveChanges = (): void => cloud.faults.add({ what: 'publishSettings', silent: true });

/**
 * Makes the cloud ignore the homes that phones upload, without an answer, until `cloud.faults.clear()` is called. Changes
 * still reach the cloud and other phones on the live channels.
 */
export const ignoreUploads = (): void => cloud.faults.add({ what: 'POST /settings', silent: true });

/** Resolves to the next message on a phone's live channel that mentions a room. */
const nextMessageAbout = (room: string, { socket }: Phone) =>
  new Promise<unknown>((resolve) => {
    socket.on('syncSettings', (message: unknown) => {
      if (JSON.stringify(message).includes(room)) resolve(message);
    });
  });

/** Records the next message that notifies a phone of a room, so that the cloud can send it again later. */
export function recordMessageAbout(room: string, phone: Phone) {
  const recorded = nextMessageAbout(room, phone);
  return {
    /** Resolves once the message has arrived again. */
    async sendAgain(): Promise<void> {
      const message = await recorded;
      const arrival = nextMessageAbout(room, phone);
      cloud.io.to(phone.socket.id!).emit('syncSettings', message);
      await arrival;
    },
  };
}

/** Delays every request to the cloud, but no events on live channels. */
export function delayRequests(getDelay: () => number): void {
  const applyTo = cloud.faults.applyTo.bind(cloud.faults);
  cloud.faults.applyTo = async (what) => {
    const isRequest = what.includes(' /'); // such as "GET /settings"
    if (isRequest) await sleep(getDelay());
    return applyTo(what);
  };
}

/**
 * Makes the cloud itself notify all phones of changed automations and effects, before it responds to the phone that has
 * changed them. By default, that phone notifies the others.
 */
export function letCloudNotifyPhonesFirst(): void {
  const change = cloud.data.change.bind(cloud.data);
  cloud.data.change = (edit) => {
    const { effects: oldEffects, settings: oldSettings } = accountInCloud();
    const { automations: oldAutomations } = oldSettings;
    change(edit);
    const { effects, settings, smoId } = accountInCloud();
    const phones = cloud.io.to(smoId);
    if (effects !== oldEffects) phones.emit('syncEffects', effects);
    if (settings.automations !== oldAutomations)
      phones.emit('syncSettings', { automations: settings.automations });
  };
}

/**
 * Makes the cloud slow and unreliable: its responses are out of date and incomplete, and some events are repeated.
 * Returns a function that leaves the cloud only slow.
 *
 * @param settling How long it takes until everything in flight has arrived (`connectionTimeouts`).
 */
export function makeCloudUnreliable(settling: number, random: () => number): () => void {
  const applyTo = cloud.faults.applyTo.bind(cloud.faults);
  let isReliable = false;
  cloud.faults.applyTo = async (what) => {
    const isEvent = !what.includes(' /');
    if (!isEvent) await sleep((settling / 3) * random());
    if (isReliable) return applyTo(what);
    // Some events are repeated, up to twice the settling time later. In the app, that is 30 seconds.
    if (isEvent) return { what, again: random() < 0.2 ? 2 * settling * random() : 0 };
    const without = random() < 0.3 ? ['automations'] : [];
    const columns = { duration: random() < 0.5 ? null : 0 };
    const behind = (settling / 3) * random();
    return (await applyTo(what)) ?? { what, behind, isSparse: random() < 0.3, without, columns };
  };
  return () => {
    isReliable = true;
  };
}

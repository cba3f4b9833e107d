/*
 * Lets users act at random in a virtual home, and compares the result with what their recorded
 * changes should have led to. `act` performs an action on a phone, and the views recorded around
 * it tell the history which changes are the user's own. Views from the store subscription show
 * what arrives from elsewhere. `findFaults` is meaningful only once all phones are in sync,
 * because it reports each remaining difference from the cloud.
 */
import { isDeepEqual } from '#/core/isDeepEqual';
import { normalizeHome } from '../normalizeHome';
import type { VirtualPhone } from '../virtualHome/startVirtualPhone';
import {
  homeInCloud,
  homeInStore,
  type SharedHome,
  userNames,
  VirtualHome,
} from '../virtualHome/VirtualHome';
import { runAs } from '../virtualHome/virtualTime';
import type { Choices } from './choices';
import { factsIn, HomeHistory, MAX_TIME_DIFFERENCE_MS } from './HomeHistory';
import { moreUserActions } from './moreUserActions';
import { cloudActions, userActions } from './userActions';

const FRAME_MS = 16;

/** A virtual home whose users do random things. It records what they change and see, and can tell what is wrong. */
export class RecordedHome extends VirtualHome {
  /**
   * Taken before the phones start. These values count as right for fields that no user has surely
   * changed.
   */
  readonly history = new HomeHistory(factsIn(homeInCloud(this.cloud.shared)));
  readonly #faults: string[] = [];

  override async start(): Promise<void> {
    await super.start();
    for (const phone of this.phones) this.#watch(phone);
  }

  override async open(name: string): Promise<VirtualPhone> {
    // Read before opening, so that a phone that was already open doesn't get a second
    // subscription.
    const isOpen = this.getPhone(name).isOpen;
    if (!isOpen) this.history.addToLog(`${name} opens the app`);
    const phone = await super.open(name);
    if (!isOpen) this.#watch(phone);
    return phone;
  }

  override closeApp(phone: VirtualPhone): void {
    this.history.addToLog(`${phone.name} closes the app`);
    super.closeApp(phone);
  }

  /** Records what a phone shows, at most once per frame. Users don't see how the store changes in between. */
  #watch(phone: VirtualPhone): void {
    // False while a view is scheduled. Store changes after 0, 5 and 12 ms thus give one view at 16
    // ms, and a value that is undone in between is never recorded.
    let isDrawn = true;
    this.#recordView(phone);
    phone.subscribeToStore(() => {
      if (!isDrawn) return;
      isDrawn = false;
      setTimeout(() => {
        isDrawn = true;
        this.#recordView(phone);
      }, FRAME_MS);
    });
  }

  #recordView({ name, store }: VirtualPhone): void {
    const facts = factsIn(homeInStore(store.getState()));
    // The history compares times across phones, so it must not read the clock as this phone's
    // user.
    runAs(undefined, () => this.history.recordView(name, facts));
  }

  /** Performs an action as the phone's user would. */
  act(phone: VirtualPhone, action: string, choices: Choices): void {
    const { history } = this;
    const immediate = userActions[action] ?? moreUserActions[action];
    // Records what has arrived but isn't drawn yet. Otherwise the view after the action would
    // count it as this user's change.
    this.#recordView(phone);
    if (immediate)
      history.runAsUser(phone.name, () => {
        const done = phone.run(() => immediate(phone, choices));
        // Can't wait for the next frame, because the history forgets the acting user as soon as
        // this task returns.
        this.#recordView(phone);
        if (done instanceof Promise) void done.then((id) => this.#noteTimer(phone, id));
      });
    const pending = phone.run(() => cloudActions[action]?.(phone, choices));
    if (!pending) return;
    // Registered before the answer arrives, so that the history recognizes the value as this
    // user's change when the phone shows it.
    const failureReporters = Object.entries(pending.outcome).map(([field, value]) =>
      history.expectChange(phone.name, field, value),
    );
    const fail = () => {
      for (const reportFailure of failureReporters) reportFailure();
    };
    pending.saved.then((isSaved) => isSaved || fail(), fail);
  }

  /** Called once the lamps have started or stopped a timer for the phone's user. */
  #noteTimer(phone: VirtualPhone, id: number): void {
    const { name, runningUntil } = phone.store.getState().timers[id] ?? {};
    // If the timer is gone or stopped, this is NaN, and the comparison below is false. An end of
    // 20,000 against a countdown of 12,000 gives 8000, which is a fault.
    const longer = (runningUntil || Number.NaN) - this.countdowns.get(id)!;
    if (Math.abs(longer) > MAX_TIME_DIFFERENCE_MS)
      this.#faults.push(`${phone.name} shows the end of ${name} ${longer} ms too late`);
    this.history.runAsUser(phone.name, () => this.#recordView(phone));
  }

  findFaults(): string[] {
    const [stored, ...shown] = this.versions;
    const wrong = this.phones.flatMap(({ name, run, cloudTime }) => {
      const ahead = run(cloudTime) - Date.now();
      // Half the limit, because two phones may be wrong in opposite directions: 3000 ms ahead and
      // 3000 ms behind add up to 6000.
      return Math.abs(ahead) > MAX_TIME_DIFFERENCE_MS / 2
        ? `The cloud time of ${name}'s phone is ${ahead} ms ahead`
        : [];
    });
    // Empty if nothing is wrong. The history's `flickers` are not included, so a caller has to
    // look at them separately.
    return [
      ...this.#faults,
      ...wrong,
      ...this.history.findFaults(factsIn(stored)),
      ...userNames.flatMap((name, index) => findDifferences(name, shown[index]!, stored)),
    ];
  }
}

/** The ids of each list, in the order in which it is shown. Schedules are always sorted by their numbers. */
const sortOrderOf = ({ routines: _, timers: __, ...lists }: SharedHome) =>
  Object.fromEntries(
    Object.entries(lists).map(([kind, list]) => [
      kind,
      Object.values(list).map(({ id, localDeviceId }: Record<string, unknown>) => id ?? localDeviceId),
    ]),
  );

const findMissing = (one: readonly object[], other: readonly object[]) =>
  one.filter((record) => !other.some((each) => isDeepEqual(record, each)));

/** Returns the differences between a phone's home and the cloud's, including the order of lists. */
function findDifferences(name: string, shown: SharedHome, stored: SharedHome): string[] {
  const [own, others] = [normalizeHome(shown), normalizeHome(stored)];
  const differences = (Object.keys(stored) as (keyof SharedHome)[]).flatMap((kind) => {
    // A record that differs appears on both sides, once as the phone has it and once as the cloud
    // does.
    const [surplus, missing] = [findMissing(own[kind], others[kind]), findMissing(others[kind], own[kind])];
    if (surplus.length + missing.length === 0) return [];
    return `${name} has ${JSON.stringify(surplus)}, but the cloud has ${JSON.stringify(missing)}`;
  });
  // The order is reported only if the records agree, since a missing record would change the order
  // as well.
  const [order, othersOrder] = [sortOrderOf(shown), sortOrderOf(stored)];
  return differences.length > 0 || isDeepEqual(order, othersOrder)
    ? differences
    : [`${name} has the order ${JSON.stringify(order)}, but the cloud has ${JSON.stringify(othersOrder)}`];
}

import { shallowEqual } from 'react-redux';
import { logger } from '#/core/logging/logger';
import { describeFailure } from '#/core/requests/request';
import { connectionTimeouts } from '../connectionTimeouts';
import { CommandRoutineAction, MessageType } from '../messages/commands';
import type { DeviceMessage } from '../messages/deviceMessage';
import {
  type Attempt,
  canUndo,
  type Entry,
  type Extras,
  maxInFlight,
  toMessage,
  type WantedValue,
} from './attempts';
import {
  getConflictCheck,
  isExpired,
  isSlot,
  isStop,
  lifetimeOf,
  SCENE_SLOT,
  wantedValuesOf,
} from './commandRules';
import type { Delivery, DeliveryOutcome, Route } from './route';

/*
 * The last command to a device wins, whatever the network does. Every command goes through this file, whichever route
 * it takes:
 *
 * 1. A command is sent at once, unless its route already has as many in flight as it allows (`maxInFlight`), for
 *    example while a slider is dragged. Then the command waits, and only the latest value of each property is kept.
 * 2. A command that a later one has replaced is no longer sent, on any route.
 * 3. An earlier command may arrive after a later one. Once the outcome of the earlier one is known, the later one is
 *    sent again, over the route that reaches the device by then.
 * 4. A stop is a command that stops a device. It is sent as soon as there is a route, and retried until the device has
 *    accepted it or has received a command that replaces it.
 * 5. A command that replaces nothing, such as a reset, is sent once, and no other command replaces it.
 * 6. A command expires after the time that a request at home and one through the cloud may take together. A stop lives
 *    longer, until the user has probably stopped the device by hand. Expired commands are no longer sent, on any route,
 *    and the device's state is requested instead. Expiry goes by the clock, because timers stop while the phone sleeps.
 * 7. Commands from the account's other phones replace this phone's. This phone's own messages, which the cloud may
 *    echo, replace nothing (`ownEchoes.ts`).
 * 8. The other phones show the state that this phone has requested. If the device's state turns out to be different,
 *    they are sent a correction.
 *
 * `commandRules.ts` defines which commands replace each other, which ones are stops, and when a command expires.
 */

async function deliver(route: Route, delivery: Delivery): Promise<DeliveryOutcome> {
  try {
    return await route.deliver(delivery);
  } catch (error) {
    logger.error('PendingCommands', 'deliver', describeFailure(error));
    return 'lost';
  }
}

/** Tracks the commands to one device until they have arrived and no earlier command can undo them any more. */
export class PendingCommands {
  readonly #findRoute: () => Route | undefined;
  readonly #findProductId: () => string | undefined;
  /** The latest wanted value of each property or slot, the newest last. */
  readonly #wantedValues = new Map<string, WantedValue>();
  readonly #inFlight = new Set<Attempt>();
  /** Properties for which the app shows the requested value, although the device's value may differ. */
  readonly #uncertain = new Set<string>();
  /** Properties for which the account's other phones may show a wrong value, until they are sent a correction. */
  readonly #misreported = new Set<string>();
  #attemptCount = 0;
  #isSceneOver = false;
  #sceneSubmittedAt: number | undefined;
  #lookingForRoute: ReturnType<typeof setTimeout> | undefined;

  /** `findRoute` returns nothing while the device can't be reached. */
  constructor(findRoute: () => Route | undefined, findProductId: () => string | undefined) {
    this.#findRoute = findRoute;
    this.#findProductId = findProductId;
  }

  /**
   * Sends a message. Resolves when its outcome is known, or immediately if the message has to wait. If there is no
   * route, commands that stop a device wait for one, and all others are dropped.
   */
  async submit(message: DeviceMessage, route: Route | undefined, extras: Extras = {}): Promise<void> {
    const wantedValues = wantedValuesOf(message);
    const submittedAt = Date.now();
    if (!wantedValues) {
      const getRest = () => (isExpired(submittedAt) ? undefined : message);
      if (route) await deliver(route, { ...extras, message, getRest, dropStaleValues: (answer) => answer });
      return;
    }
    this.dropReplacedBy(message);
    for (const [name, value] of Object.entries(wantedValues))
      this.#wantedValues.set(name, {
        value,
        submittedAt,
        extras,
        route,
        isDue: true,
        validFromAttempt: 0,
        isTaken: false,
        isLate: false,
      });
    await this.#continue();
  }

  /** Drops the commands that this message replaces. The message may also come from another of the account's phones. */
  dropReplacedBy(message: DeviceMessage): void {
    const areConflicting = getConflictCheck(this.#findProductId());
    for (const [name, value] of Object.entries(wantedValuesOf(message) ?? {})) {
      for (const [earlier, wanted] of this.#wantedValues)
        if (areConflicting(earlier, wanted.value, name, value)) this.#wantedValues.delete(earlier);
      this.#misreported.delete(name);
      if (name === SCENE_SLOT) {
        this.#isSceneOver = message.action === CommandRoutineAction.STOP;
        this.#sceneSubmittedAt = Date.now();
      } else if (areConflicting(name, value, SCENE_SLOT, undefined)) this.#isSceneOver = true;
    }
  }

  /** Whether a message would start a stored scene that has expired or that a later command has replaced. */
  isOutdated({ action, id }: DeviceMessage): boolean {
    const isStart = action === CommandRoutineAction.START && `slot ${id}` === SCENE_SLOT;
    const isOld = this.#sceneSubmittedAt !== undefined && isExpired(this.#sceneSubmittedAt);
    return isStart && (this.#isSceneOver || isOld);
  }

  /**
   * Returns the part of a device's state that the account's other phones may show wrongly, as a message for them. Each
   * correction is returned only once, so call this only when it can be sent.
   */
  takeCorrection(state: DeviceMessage): DeviceMessage | undefined {
    const names = Object.keys(state).filter((name) => this.#misreported.delete(name));
    if (names.length === 0) return undefined;
    const correction = Object.fromEntries(names.map((name) => [name, state[name]]));
    // The time distinguishes this correction from an identical one by another phone.
    return { ...correction, type: MessageType.STATUS, ts: Date.now() };
  }

  /**
   * Returns a report without stale values. Until the device has applied a command, it still reports the old value. If
   * the new value is never reported, the device's state is requested when no other command is in flight.
   */
  dropStaleValues(report: DeviceMessage, answered?: Attempt): DeviceMessage {
    this.#dropExpired();
    const isNews = ([name, value]: [string, unknown]) => {
      const wanted = this.#wantedValues.get(name);
      if (!wanted) return true;
      if (wanted === answered?.wantedValues.get(name)) {
        if (!shallowEqual(value, wanted.value)) this.#misreported.add(name);
        return true;
      }
      // The answer to an earlier command can't reflect the latest one, even if the latest one is overdue.
      const isOutdated = !!answered && answered.number < (wanted.lastAttempt?.number ?? 0);
      if (wanted.isLate && !isOutdated) return true;
      const isAsRequested = shallowEqual(value, wanted.value);
      if (isAsRequested) this.#uncertain.delete(name);
      else this.#uncertain.add(name);
      return isAsRequested;
    };
    return Object.fromEntries(Object.entries(report).filter(isNews));
  }

  async #continue(): Promise<void> {
    this.#dropExpired();
    const sent = this.#sendDue();
    // Request the state only after sending. Otherwise, a state from before the command would be mistaken for its
    // result.
    this.#requestStateIfUncertain();
    await sent;
  }

  #dropExpired(): void {
    for (const [name, wanted] of this.#wantedValues) {
      if (!isExpired(wanted.submittedAt, lifetimeOf(name, wanted.value))) continue;
      this.#wantedValues.delete(name);
      this.#markUncertain(name, wanted);
    }
  }

  /** Marks a property whose value on the device may differ from the requested one. */
  #markUncertain(name: string, { extras }: WantedValue): void {
    // Scripts are checked by the code that plays them, and some senders opt out of any checks after a failure.
    if (isSlot(name) || extras.options?.disableOnErrorDisconnection) return;
    this.#uncertain.add(name);
    this.#misreported.add(name);
  }

  async #sendDue(): Promise<void> {
    const due = [...this.#wantedValues].filter(([, { isDue }]) => isDue);
    const writes = due.filter(([name]) => !isSlot(name));
    const scripts = due.filter(([name]) => isSlot(name));
    await Promise.all([writes, ...scripts.map((script) => [script])].map((entries) => this.#send(entries)));
  }

  /** Sends pending values in one message, unless earlier messages are still in flight. */
  async #send(entries: readonly Entry[]): Promise<void> {
    const newest = entries.at(-1)?.[1];
    if (!newest) return;
    const route = newest.route ?? this.#findRoute();
    if (!route) return this.#waitForRoute(entries);
    const isUrgent = entries.some(([name, { value }]) => isSlot(name) || isStop(name, value));
    if (!isUrgent && this.#countBlockingWrites() >= maxInFlight(route)) return;

    const { options, onAnswer } = newest.extras;
    const attempt: Attempt = {
      number: ++this.#attemptCount,
      startedAt: Date.now(),
      route,
      wantedValues: new Map(entries),
      isLate: false,
      isRerouted: false,
    };
    const delivery: Delivery = {
      message: toMessage(entries)!,
      options,
      onAnswer: newest.route && onAnswer,
      getRest: () => this.#takeRemainder(attempt),
      dropStaleValues: (answer) => this.dropStaleValues(answer, attempt),
    };
    for (const [name, wanted] of entries) {
      // If this is a retry, the other phones may have been sent the device's old value in the meantime.
      if (wanted.lastAttempt) this.#misreported.add(name);
      Object.assign(wanted, { route: undefined, isDue: false, isLate: false, lastAttempt: attempt });
    }
    this.#inFlight.add(attempt);
    setTimeout(() => this.#noteLate(attempt), connectionTimeouts.lateCommand);
    this.#handleOutcome(attempt, await deliver(route, delivery));
  }

  /** Returns the part of a message that is still wanted, to send it over another route after the first has failed. */
  #takeRemainder(attempt: Attempt): DeviceMessage | undefined {
    this.#dropExpired();
    const rest = [...attempt.wantedValues].filter(
      ([name, wanted]) => this.#wantedValues.get(name) === wanted,
    );
    if (rest.length === 0) return undefined;
    attempt.isRerouted = true;
    for (const [, wanted] of rest) wanted.isLate = false;
    setTimeout(() => this.#noteLate(attempt), connectionTimeouts.lateCommand);
    return toMessage(rest);
  }

  #waitForRoute(entries: readonly Entry[]): void {
    for (const [name, wanted] of entries) {
      if (isStop(name, wanted.value)) continue;
      this.#wantedValues.delete(name);
      if (wanted.lastAttempt) this.#markUncertain(name, wanted);
    }
    clearTimeout(this.#lookingForRoute);
    if (this.#wantedValues.size > 0)
      this.#lookingForRoute = setTimeout(() => void this.#continue(), connectionTimeouts.lateCommand);
  }

  #countBlockingWrites(): number {
    const isFresh = ({ isLate, wantedValues }: Attempt) => !isLate && ![...wantedValues.keys()].some(isSlot);
    return [...this.#inFlight].filter(isFresh).length;
  }

  #noteLate(attempt: Attempt): void {
    attempt.isLate = true;
    for (const [name, wanted] of attempt.wantedValues) {
      wanted.isLate = true;
      const isOpen =
        this.#wantedValues.get(name) === wanted && !wanted.isTaken && wanted.lastAttempt === attempt;
      if (isOpen && isStop(name, wanted.value)) wanted.isDue = true;
    }
    void this.#continue();
  }

  #handleOutcome(attempt: Attempt, outcome: DeliveryOutcome): void {
    this.#inFlight.delete(attempt);
    this.#dropExpired();
    for (const [name, wanted] of attempt.wantedValues) {
      if (this.#wantedValues.get(name) !== wanted) continue;
      if (outcome === 'taken') {
        wanted.isTaken ||= attempt.number >= wanted.validFromAttempt;
        continue;
      }
      this.#markUncertain(name, wanted);
      wanted.isLate = true;
      // Commands that stop a device are kept, because `#noteLate` retries them.
      if (wanted.lastAttempt === attempt && !isStop(name, wanted.value)) this.#wantedValues.delete(name);
    }
    const areConflicting = getConflictCheck(this.#findProductId());
    for (const entry of this.#wantedValues) {
      const [name, wanted] = entry;
      if (canUndo(attempt, entry, areConflicting))
        Object.assign(wanted, { isDue: true, isTaken: false, validFromAttempt: this.#attemptCount + 1 });
      else if (wanted.isTaken && ![...this.#inFlight].some((other) => canUndo(other, entry, areConflicting)))
        this.#wantedValues.delete(name);
    }
    void this.#continue();
  }

  #requestStateIfUncertain(): void {
    if (this.#uncertain.size === 0 || [...this.#wantedValues.values()].some(({ isLate }) => !isLate)) return;
    this.#uncertain.clear();
    void this.#findRoute()?.request?.();
  }
}

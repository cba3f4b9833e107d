import { shallowEqual } from 'react-redux';
import { logger } from '#/core/logging/logger';
import { describeFailure } from '#/core/requests/request';
import { connectionTimes } from '../connectionTimes';
import { CommandRoutineAction, MessageType } from '../messages/commands';
import type { DeviceMessage } from '../messages/deviceMessage';
import {
  type Attempt,
  canUndo,
  type Entry,
  type Extras,
  mostUnderWay,
  toMessage,
  type WantedValue,
} from './attempts';
import { isSlot, isStop, isTooOld, lifeOf, rivalryOf, SCENE_SLOT, wantedValuesOf } from './orderRules';
import type { Delivery, DeliveryOutcome, Route } from './route';

/*
 * A device ends with what was asked of it last, whatever the network does. All that is asked of a
 * device goes through this file, whichever route it takes:
 *
 * 1. An order goes out at once. Only while as many are under way as its route takes (`mostUnderWay`), as
 *    behind a dragged slider, it waits for one of them, and nothing but the last value of each thing waits.
 * 2. What a later order has replaced goes out no more, on no route.
 * 3. An earlier order may arrive after a later one. Once its outcome is known, the later one goes out
 *    again, over the route that leads to the device by then.
 * 4. A stop waits for nothing but a route. It goes out again and again until the device has taken it or has
 *    been asked for something else.
 * 5. What replaces nothing, such as a reset, goes out once and is dropped for no other order.
 * 6. An order lives as long as a request at home and one through the cloud may take together, a stop until
 *    somebody will have caught the device. What is older goes out no more, on no route, and the device is
 *    asked how it is. The clock tells: a phone in a pocket stands still, and its timers with it.
 * 7. What other phones of the account ask for replaces this phone's orders. Its own words, which the cloud
 *    may tell it as well, replace nothing (`ownWords.ts`).
 * 8. Those phones show what they heard this one ask for. Where the device has it otherwise, they are told.
 *
 * `orderRules.ts` says what replaces what, what is a stop, and how long an order lives.
 */

async function carry(route: Route, delivery: Delivery): Promise<DeliveryOutcome> {
  try {
    return await route.carry(delivery);
  } catch (error) {
    logger.error('DeviceOrders', 'carry', describeFailure(error));
    return 'lost';
  }
}

/** What one device was asked for and may not have heard, or may not have kept, yet. */
export class DeviceOrders {
  readonly #findRoute: () => Route | undefined;
  readonly #findProductId: () => string | undefined;
  /** The last wanted value for each thing, the newest at the end. */
  readonly #wantedValues = new Map<string, WantedValue>();
  readonly #underWay = new Set<Attempt>();
  /** Things of which the app shows what was asked for, though the device may have it otherwise. */
  readonly #inDoubt = new Set<string>();
  /** The same for the account's other phones, until the device has said how it is. */
  readonly #misreported = new Set<string>();
  #attemptCount = 0;
  #isSceneOver = false;
  #sceneGivenAt: number | undefined;
  #lookingForRoute: ReturnType<typeof setTimeout> | undefined;

  /** `findRoute` answers nothing while the device cannot be reached. */
  constructor(findRoute: () => Route | undefined, findProductId: () => string | undefined) {
    this.#findRoute = findRoute;
    this.#findProductId = findProductId;
  }

  /** Completes once the message has been carried, or waits. Without a route only a stop waits for one. */
  async give(message: DeviceMessage, route: Route | undefined, extras: Extras = {}): Promise<void> {
    const wantedValues = wantedValuesOf(message);
    const givenAt = Date.now();
    if (!wantedValues) {
      const getRest = () => (isTooOld(givenAt) ? undefined : message);
      if (route) await carry(route, { ...extras, message, getRest, getNews: (answer) => answer });
      return;
    }
    this.yieldTo(message);
    for (const [name, value] of Object.entries(wantedValues))
      this.#wantedValues.set(name, {
        value,
        givenAt,
        extras,
        route,
        isDue: true,
        provenFrom: 0,
        isTaken: false,
        isLate: false,
      });
    await this.#goOn();
  }

  /** Forgets what this message replaces, wherever it comes from: the account's other phones give orders, too. */
  yieldTo(message: DeviceMessage): void {
    const areRivals = rivalryOf(this.#findProductId());
    for (const [name, value] of Object.entries(wantedValuesOf(message) ?? {})) {
      for (const [earlier, wanted] of this.#wantedValues)
        if (areRivals(earlier, wanted.value, name, value)) this.#wantedValues.delete(earlier);
      this.#misreported.delete(name);
      if (name === SCENE_SLOT) {
        this.#isSceneOver = message.action === CommandRoutineAction.STOP;
        this.#sceneGivenAt = Date.now();
      } else if (areRivals(name, value, SCENE_SLOT, undefined)) this.#isSceneOver = true;
    }
  }

  /** Whether this would start a scene that was stored long ago, or before something else was asked for. */
  isOutdated({ action, id }: DeviceMessage): boolean {
    const isStart = action === CommandRoutineAction.START && `slot ${id}` === SCENE_SLOT;
    const isOld = this.#sceneGivenAt !== undefined && isTooOld(this.#sceneGivenAt);
    return isStart && (this.#isSceneOver || isOld);
  }

  /** What of a device's state the account's other phones have heard otherwise. Call it when they can be told. */
  takeCorrection(state: DeviceMessage): DeviceMessage | undefined {
    const names = Object.keys(state).filter((name) => this.#misreported.delete(name));
    if (names.length === 0) return undefined;
    const correction = Object.fromEntries(names.map((name) => [name, state[name]]));
    // The time tells it from the same correction of another phone.
    return { ...correction, type: MessageType.STATUS, ts: Date.now() };
  }

  /**
   * What of a report is worth showing. While the device is about to take a new value it still tells of
   * older ones. If that was its last word, it is asked once nothing new is expected.
   */
  getNews(report: DeviceMessage, answered?: Attempt): DeviceMessage {
    this.#forgetOld();
    const isNews = ([name, value]: [string, unknown]) => {
      const wanted = this.#wantedValues.get(name);
      if (!wanted) return true;
      if (wanted === answered?.wantedValues.get(name)) {
        if (!shallowEqual(value, wanted.value)) this.#misreported.add(name);
        return true;
      }
      // The answer to an earlier order knows nothing of the last one, however late that is.
      const isOutdated = !!answered && answered.number < (wanted.lastAttempt?.number ?? 0);
      if (wanted.isLate && !isOutdated) return true;
      const isAsAsked = shallowEqual(value, wanted.value);
      if (isAsAsked) this.#inDoubt.delete(name);
      else this.#inDoubt.add(name);
      return isAsAsked;
    };
    return Object.fromEntries(Object.entries(report).filter(isNews));
  }

  async #goOn(): Promise<void> {
    this.#forgetOld();
    const sent = this.#sendDue();
    // Only now: an answer from before the order would be taken for the one after it.
    this.#settleDoubts();
    await sent;
  }

  #forgetOld(): void {
    for (const [name, wanted] of this.#wantedValues) {
      if (!isTooOld(wanted.givenAt, lifeOf(name, wanted.value))) continue;
      this.#wantedValues.delete(name);
      this.#doubt(name, wanted);
    }
  }

  /** The device may have it otherwise than it was asked for. */
  #doubt(name: string, { extras }: WantedValue): void {
    // Whoever plays a script looks after it; and a device may have been asked not to be doubted.
    if (isSlot(name) || extras.options?.disableOnErrorDisconnection) return;
    this.#inDoubt.add(name);
    this.#misreported.add(name);
  }

  async #sendDue(): Promise<void> {
    const due = [...this.#wantedValues].filter(([, { isDue }]) => isDue);
    const writes = due.filter(([name]) => !isSlot(name));
    const scripts = due.filter(([name]) => isSlot(name));
    await Promise.all([writes, ...scripts.map((script) => [script])].map((entries) => this.#send(entries)));
  }

  /** Sends wanted values in one message, unless they have to wait. */
  async #send(entries: readonly Entry[]): Promise<void> {
    const newest = entries.at(-1)?.[1];
    if (!newest) return;
    const route = newest.route ?? this.#findRoute();
    if (!route) return this.#waitForRoute(entries);
    const isUrgent = entries.some(([name, { value }]) => isSlot(name) || isStop(name, value));
    if (!isUrgent && this.#countFreshWrites() >= mostUnderWay(route)) return;

    const { options, takeAnswer } = newest.extras;
    const attempt: Attempt = {
      number: ++this.#attemptCount,
      startedAt: Date.now(),
      route,
      wantedValues: new Map(entries),
      isLate: false,
      isAstray: false,
    };
    const delivery: Delivery = {
      message: toMessage(entries)!,
      options,
      takeAnswer: newest.route && takeAnswer,
      getRest: () => this.#sendAstray(attempt),
      getNews: (answer) => this.getNews(answer, attempt),
    };
    for (const [name, wanted] of entries) {
      // The other phones may have heard by now that the device has not taken it.
      if (wanted.lastAttempt) this.#misreported.add(name);
      Object.assign(wanted, { route: undefined, isDue: false, isLate: false, lastAttempt: attempt });
    }
    this.#underWay.add(attempt);
    setTimeout(() => this.#noteLate(attempt), connectionTimes.lateOrder);
    this.#end(attempt, await carry(route, delivery));
  }

  /** What is still wanted of a message whose route has failed; it sets out anew, on another. */
  #sendAstray(attempt: Attempt): DeviceMessage | undefined {
    this.#forgetOld();
    const rest = [...attempt.wantedValues].filter(
      ([name, wanted]) => this.#wantedValues.get(name) === wanted,
    );
    if (rest.length === 0) return undefined;
    attempt.isAstray = true;
    for (const [, wanted] of rest) wanted.isLate = false;
    setTimeout(() => this.#noteLate(attempt), connectionTimes.lateOrder);
    return toMessage(rest);
  }

  #waitForRoute(entries: readonly Entry[]): void {
    for (const [name, wanted] of entries) {
      if (isStop(name, wanted.value)) continue;
      this.#wantedValues.delete(name);
      if (wanted.lastAttempt) this.#doubt(name, wanted);
    }
    clearTimeout(this.#lookingForRoute);
    if (this.#wantedValues.size > 0)
      this.#lookingForRoute = setTimeout(() => void this.#goOn(), connectionTimes.lateOrder);
  }

  #countFreshWrites(): number {
    const isFresh = ({ isLate, wantedValues }: Attempt) => !isLate && ![...wantedValues.keys()].some(isSlot);
    return [...this.#underWay].filter(isFresh).length;
  }

  #noteLate(attempt: Attempt): void {
    attempt.isLate = true;
    for (const [name, wanted] of attempt.wantedValues) {
      wanted.isLate = true;
      const isOpen =
        this.#wantedValues.get(name) === wanted && !wanted.isTaken && wanted.lastAttempt === attempt;
      if (isOpen && isStop(name, wanted.value)) wanted.isDue = true;
    }
    void this.#goOn();
  }

  #end(attempt: Attempt, outcome: DeliveryOutcome): void {
    this.#underWay.delete(attempt);
    this.#forgetOld();
    for (const [name, wanted] of attempt.wantedValues) {
      if (this.#wantedValues.get(name) !== wanted) continue;
      if (outcome === 'taken') {
        wanted.isTaken ||= attempt.number >= wanted.provenFrom;
        continue;
      }
      this.#doubt(name, wanted);
      wanted.isLate = true;
      // A stop goes out again when its time is up.
      if (wanted.lastAttempt === attempt && !isStop(name, wanted.value)) this.#wantedValues.delete(name);
    }
    const areRivals = rivalryOf(this.#findProductId());
    for (const entry of this.#wantedValues) {
      const [name, wanted] = entry;
      if (canUndo(attempt, entry, areRivals))
        Object.assign(wanted, { isDue: true, isTaken: false, provenFrom: this.#attemptCount + 1 });
      else if (wanted.isTaken && ![...this.#underWay].some((other) => canUndo(other, entry, areRivals)))
        this.#wantedValues.delete(name);
    }
    void this.#goOn();
  }

  #settleDoubts(): void {
    if (this.#inDoubt.size === 0 || [...this.#wantedValues.values()].some(({ isLate }) => !isLate)) return;
    this.#inDoubt.clear();
    void this.#findRoute()?.request?.();
  }
}

import { shallowEqual } from 'react-redux';
import { logger } from '#/core/logging/logger';
import { describeFailure } from '#/core/requests/request';
import { connectionTimes } from '../connectionTimes';
import { CommandRoutineAction, MessageType } from '../messages/commands';
import type { DeviceMessage } from '../messages/deviceMessage';
import { isSlot, isStop, isTooOld, lifeOf, rivalryOf, SCENE_SLOT, wishesOf } from './orderRules';
import type { Errand, Fate, Road } from './road';
import { canUndo, type Entry, type Extras, mostUnderWay, type Trip, toMessage, type Wish } from './trips';

/*
 * A device ends with what was asked of it last, whatever the network does. All that is asked of a
 * device goes through this file, whichever road it takes:
 *
 * 1. An order goes out at once and waits for no other. Only while several are under way, as behind a
 *    dragged slider, it waits for one of them, and nothing but the last value of each thing waits.
 * 2. What a later order has replaced goes out no more, on no road.
 * 3. An earlier order may arrive after a later one. Once its fate is known, the later one goes out
 *    again, over the road that leads to the device by then.
 * 4. A stop waits for nothing but a road. It goes out again and again until the device has taken it or has
 *    been asked for something else.
 * 5. What replaces nothing, such as a reset, goes out once and is dropped for no other order.
 * 6. An order lives as long as a request at home and one through the cloud may take together, a stop until
 *    somebody will have caught the device. What is older goes out no more, on no road, and the device is
 *    asked how it is. The clock tells: a phone in a pocket stands still, and its timers with it.
 * 7. What other phones of the account ask for replaces this phone's orders. Its own words, which the cloud
 *    may tell it as well, replace nothing (`ownWords.ts`).
 * 8. Those phones show what they heard this one ask for. Where the device has it otherwise, they are told.
 *
 * `orderRules.ts` says what replaces what, what is a stop, and how long an order lives.
 */

async function carry(road: Road, errand: Errand): Promise<Fate> {
  try {
    return await road.carry(errand);
  } catch (error) {
    logger.error('DeviceOrders', 'carry', describeFailure(error));
    return 'lost';
  }
}

/** What one device was asked for and may not have heard, or may not have kept, yet. */
export class DeviceOrders {
  readonly #findRoad: () => Road | undefined;
  readonly #findProductId: () => string | undefined;
  /** The last wish for each thing, the newest at the end. */
  readonly #wishes = new Map<string, Wish>();
  readonly #underWay = new Set<Trip>();
  /** Things of which the app shows what was asked for, though the device may have it otherwise. */
  readonly #inDoubt = new Set<string>();
  /** The same for the account's other phones, until the device has said how it is. */
  readonly #misreported = new Set<string>();
  #tripCount = 0;
  #isSceneOver = false;
  #sceneGivenAt: number | undefined;
  #lookingForRoad: ReturnType<typeof setTimeout> | undefined;

  /** `findRoad` answers nothing while the device cannot be reached. */
  constructor(findRoad: () => Road | undefined, findProductId: () => string | undefined) {
    this.#findRoad = findRoad;
    this.#findProductId = findProductId;
  }

  /** Completes once the message has been carried, or waits. Without a road only a stop waits for one. */
  async give(message: DeviceMessage, road: Road | undefined, extras: Extras = {}): Promise<void> {
    const wishes = wishesOf(message);
    const givenAt = Date.now();
    if (!wishes) {
      const getRest = () => (isTooOld(givenAt) ? undefined : message);
      if (road) await carry(road, { ...extras, message, getRest, getNews: (answer) => answer });
      return;
    }
    this.yieldTo(message);
    for (const [name, value] of Object.entries(wishes))
      this.#wishes.set(name, {
        value,
        givenAt,
        extras,
        road,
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
    for (const [name, value] of Object.entries(wishesOf(message) ?? {})) {
      for (const [earlier, wish] of this.#wishes)
        if (areRivals(earlier, wish.value, name, value)) this.#wishes.delete(earlier);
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
  getNews(report: DeviceMessage, answered?: Trip): DeviceMessage {
    this.#forgetOld();
    const isNews = ([name, value]: [string, unknown]) => {
      const wish = this.#wishes.get(name);
      if (!wish) return true;
      if (wish === answered?.wishes.get(name)) {
        if (!shallowEqual(value, wish.value)) this.#misreported.add(name);
        return true;
      }
      // The answer to an earlier order knows nothing of the last one, however late that is.
      const isOutdated = !!answered && answered.number < (wish.lastTrip?.number ?? 0);
      if (wish.isLate && !isOutdated) return true;
      const isAsAsked = shallowEqual(value, wish.value);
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
    for (const [name, wish] of this.#wishes) {
      if (!isTooOld(wish.givenAt, lifeOf(name, wish.value))) continue;
      this.#wishes.delete(name);
      this.#doubt(name, wish);
    }
  }

  /** The device may have it otherwise than it was asked for. */
  #doubt(name: string, { extras }: Wish): void {
    // Whoever plays a script looks after it; and a device may have been asked not to be doubted.
    if (isSlot(name) || extras.options?.disableOnErrorDisconnection) return;
    this.#inDoubt.add(name);
    this.#misreported.add(name);
  }

  async #sendDue(): Promise<void> {
    const due = [...this.#wishes].filter(([, { isDue }]) => isDue);
    const writes = due.filter(([name]) => !isSlot(name));
    const scripts = due.filter(([name]) => isSlot(name));
    await Promise.all([writes, ...scripts.map((script) => [script])].map((entries) => this.#send(entries)));
  }

  /** Sends wishes in one message, unless they have to wait. */
  async #send(entries: readonly Entry[]): Promise<void> {
    const newest = entries.at(-1)?.[1];
    if (!newest) return;
    const road = newest.road ?? this.#findRoad();
    if (!road) return this.#waitForRoad(entries);
    const isUrgent = entries.some(([name, { value }]) => isSlot(name) || isStop(name, value));
    if (!isUrgent && this.#countFreshWrites() >= mostUnderWay(road)) return;

    const { options, takeAnswer } = newest.extras;
    const trip: Trip = {
      number: ++this.#tripCount,
      startedAt: Date.now(),
      road,
      wishes: new Map(entries),
      isLate: false,
      isAstray: false,
    };
    const errand: Errand = {
      message: toMessage(entries)!,
      options,
      takeAnswer: newest.road && takeAnswer,
      getRest: () => this.#sendAstray(trip),
      getNews: (answer) => this.getNews(answer, trip),
    };
    for (const [name, wish] of entries) {
      // The other phones may have heard by now that the device has not taken it.
      if (wish.lastTrip) this.#misreported.add(name);
      Object.assign(wish, { road: undefined, isDue: false, isLate: false, lastTrip: trip });
    }
    this.#underWay.add(trip);
    setTimeout(() => this.#noteLate(trip), connectionTimes.lateOrder);
    this.#end(trip, await carry(road, errand));
  }

  /** What is still wanted of a message whose road has failed; it sets out anew, on another. */
  #sendAstray(trip: Trip): DeviceMessage | undefined {
    this.#forgetOld();
    const rest = [...trip.wishes].filter(([name, wish]) => this.#wishes.get(name) === wish);
    if (rest.length === 0) return undefined;
    trip.isAstray = true;
    for (const [, wish] of rest) wish.isLate = false;
    setTimeout(() => this.#noteLate(trip), connectionTimes.lateOrder);
    return toMessage(rest);
  }

  #waitForRoad(entries: readonly Entry[]): void {
    for (const [name, wish] of entries) {
      if (isStop(name, wish.value)) continue;
      this.#wishes.delete(name);
      if (wish.lastTrip) this.#doubt(name, wish);
    }
    clearTimeout(this.#lookingForRoad);
    if (this.#wishes.size > 0)
      this.#lookingForRoad = setTimeout(() => void this.#goOn(), connectionTimes.lateOrder);
  }

  #countFreshWrites(): number {
    const isFresh = ({ isLate, wishes }: Trip) => !isLate && ![...wishes.keys()].some(isSlot);
    return [...this.#underWay].filter(isFresh).length;
  }

  #noteLate(trip: Trip): void {
    trip.isLate = true;
    for (const [name, wish] of trip.wishes) {
      wish.isLate = true;
      const isOpen = this.#wishes.get(name) === wish && !wish.isTaken && wish.lastTrip === trip;
      if (isOpen && isStop(name, wish.value)) wish.isDue = true;
    }
    void this.#goOn();
  }

  #end(trip: Trip, fate: Fate): void {
    this.#underWay.delete(trip);
    this.#forgetOld();
    for (const [name, wish] of trip.wishes) {
      if (this.#wishes.get(name) !== wish) continue;
      if (fate === 'taken') {
        wish.isTaken ||= trip.number >= wish.provenFrom;
        continue;
      }
      this.#doubt(name, wish);
      wish.isLate = true;
      // A stop goes out again when its time is up.
      if (wish.lastTrip === trip && !isStop(name, wish.value)) this.#wishes.delete(name);
    }
    const areRivals = rivalryOf(this.#findProductId());
    for (const entry of this.#wishes) {
      const [name, wish] = entry;
      if (canUndo(trip, entry, areRivals))
        Object.assign(wish, { isDue: true, isTaken: false, provenFrom: this.#tripCount + 1 });
      else if (wish.isTaken && ![...this.#underWay].some((other) => canUndo(other, entry, areRivals)))
        this.#wishes.delete(name);
    }
    void this.#goOn();
  }

  #settleDoubts(): void {
    if (this.#inDoubt.size === 0 || [...this.#wishes.values()].some(({ isLate }) => !isLate)) return;
    this.#inDoubt.clear();
    void this.#findRoad()?.request?.();
  }
}

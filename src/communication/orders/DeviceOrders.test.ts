import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { ProductIds } from '#/core/productIds';
import { sleep } from '#/core/time';
import { createRandom } from '../managers/testing/createRandom';
import type { DeviceMessage } from '../messages/deviceMessage';
import { DeviceOrders } from './DeviceOrders';
import type { DeliveryOutcome, Route } from './route';

/** What happens to one message: when it arrives, if it does, and when its outcome is known. */
interface Passage {
  arrives?: number;
  known: number;
  outcome?: DeliveryOutcome;
}

const quick: Passage = { arrives: 5, known: 10 };
const late: Passage = { arrives: 1000, known: 1005 };
const lost: Passage = { known: 10_000, outcome: 'lost' };
const lostSoon: Passage = { known: 1000, outcome: 'lost' };
const refused: Passage = { known: 10, outcome: 'refused' };

/** A device at the end of a route; each message meets the next passage, and a lost one goes on through the cloud. */
function openHome({ keepsOrder = false, productId = '' } = {}) {
  const heard: [at: number, message: DeviceMessage][] = [];
  const passages: Passage[] = [];
  const cloud: DeviceMessage[] = [];
  const home = { isReached: true, otherwise: quick, underWay: 0, mostUnderWay: 0, questions: 0 };
  const start = Date.now();
  const hear = (message: DeviceMessage) => void heard.push([Date.now() - start, message]);
  const route: Route = {
    keepsOrder,
    async request() {
      home.questions++;
    },
    async carry({ message, getRest }) {
      const { arrives, known, outcome = 'taken' } = passages.shift() ?? home.otherwise;
      home.mostUnderWay = Math.max(home.mostUnderWay, ++home.underWay);
      if (arrives !== undefined) setTimeout(() => hear(message), arrives);
      await sleep(known);
      home.underWay--;
      const rest = outcome === 'lost' && getRest();
      if (!rest) return outcome;
      cloud.push(rest);
      hear(rest);
      return 'taken';
    },
  };
  const orders = new DeviceOrders(
    () => (home.isReached ? route : undefined),
    () => productId,
  );
  return Object.assign(home, {
    passages,
    cloud,
    heard,
    orders,
    give: (message: DeviceMessage) => void orders.give(message, route),
    told: () => heard.map(([, message]) => message),
    /** What a device shows that takes each message as it comes. */
    state: (): DeviceMessage => Object.assign({}, ...heard.map(([, message]) => message)),
  });
}

const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);
/** The phone lies in a pocket: only the clock goes on. */
const standStill = (milliseconds: number) => void vi.setSystemTime(Date.now() + milliseconds);
const [drive, stop, dock] = [{ direction: 1 }, { cleaning: 'off' }, { workingmode: 9 }];

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

describe('a vacuum that was touched for a moment stands still', () => {
  it.each<[string, Passage[], DeviceMessage[]]>([
    ['with a good network', [quick, quick], [drive, stop]],
    ['when "drive" comes late', [late, quick], [stop, drive, stop]],
    ['when "drive" gets lost, and then goes out no more', [lost, quick], [stop, stop]],
    ['when the stop is refused', [quick, refused], [drive, stop]],
    ['when the stop gets lost', [quick, lost], [drive, stop]],
    ['when everything goes wrong', [late, refused, refused], [drive, stop]],
    [
      'when it takes the stop too early only',
      [late, { arrives: 5, known: 990 }, refused],
      [stop, drive, stop],
    ],
  ])('%s', async (_, passages, told) => {
    const home = openHome();
    home.passages.push(...passages);
    home.give(drive);
    await pass(200);
    home.give(stop);
    await pass(60_000);
    expect(home.told()).toEqual(told);
    expect(home.cloud).toEqual([]);
  });

  it.each<[string, DeviceMessage]>([
    ['drive', drive],
    ['dock', dock],
    ['clean', { cleaning: 'on' }],
  ])('until somebody tells it to %s', async (_, next) => {
    const home = openHome();
    home.otherwise = refused;
    home.give(stop);
    await pass(2500);
    home.otherwise = quick;
    home.give(next);
    await pass(60_000);
    expect(home.told()).toEqual([next]);
  });

  it.each([
    [20_000, [stop]],
    [40_000, []],
  ])('also when it was out of reach for %i ms, unless somebody must have caught it', async (time, told) => {
    const home = openHome();
    home.isReached = false;
    void home.orders.give(stop, undefined);
    void home.orders.give(drive, undefined);
    void home.orders.give(stop, undefined);
    await pass(time);
    home.isReached = true;
    await pass(60_000);
    expect(home.told()).toEqual(told);
  });
});

it.each([
  ['one that overtake each other', {}, 2],
  ['one after the other', { keepsOrder: true }, 1],
])('a thumb dragged for five seconds over messages that go %s builds no queue', async (_, options, most) => {
  const home = openHome(options);
  home.otherwise = { arrives: 300, known: 300 };
  for (let percentage = 1; percentage <= 25; percentage++) {
    home.give({ brightness: { percentage } });
    await pass(200);
  }
  await pass(800);
  expect(home.state()).toEqual({ brightness: { percentage: 25 } });
  expect(home.mostUnderWay).toBe(most);
});

it('of an order that gets lost only what nothing newer has replaced goes through the cloud', async () => {
  const home = openHome();
  home.passages.push(lost);
  home.give({ mode: 'rgb', color: 'red', brightness: 5 });
  await pass(500);
  home.give({ color: 'blue' });
  await pass(60_000);
  expect(home.cloud).toEqual([{ mode: 'rgb', brightness: 5 }]);
  expect(home.state()).toEqual({ mode: 'rgb', color: 'blue', brightness: 5 });
});

it('what replaces nothing is never dropped, and goes out once', async () => {
  const home = openHome();
  const reset = { action: 'reset', filter: true };
  home.passages.push(late, late, late);
  for (const message of [reset, { type: 'factory_reset' }, reset]) home.give(message);
  await pass(60_000);
  expect(home.told()).toEqual([reset, { type: 'factory_reset' }, reset]);
});

it('a scene gives way to what was asked after it, and starts no more once something else was', async () => {
  const home = openHome();
  const scene = { type: 'routine', action: 'put', id: '0', scene: '117' };
  const start = { type: 'routine', action: 'start', id: '0' };
  home.passages.push(late);
  home.give(scene);
  expect(home.orders.isOutdated(start)).toBe(false);
  await pass(200);
  home.give({ status: 'off' });
  await pass(60_000);
  expect(home.told()).toEqual([{ status: 'off' }, scene, { status: 'off' }]);
  expect(home.orders.isOutdated(start)).toBe(true);
});

it.each<[string, string, DeviceMessage, boolean]>([
  ['lamp', '@tovra.lighting.rgb-cw-ww.e27', { color: 'blue' }, false],
  ['purifier', ProductIds.AIR_PUVRA, { color: 'blue' }, true],
  ['purifier', ProductIds.AIR_PUVRA, { p_level: 3 }, false],
])('a scene of a %s (%s) that gets lost when it is told %j goes through the cloud: %s', async (...row) => {
  const [, productId, message, isKept] = row;
  const home = openHome({ productId });
  const scene = { type: 'routine', action: 'put', id: '0', scene: '117' };
  home.passages.push(lostSoon);
  home.give(scene);
  await pass(200);
  home.give(message);
  expect(home.orders.isOutdated({ type: 'routine', action: 'start', id: '0' })).toBe(!isKept);
  await pass(60_000);
  expect(home.cloud).toEqual(isKept ? [scene] : []);
});

it('a late answer to an earlier order is not shown over the last one; the device is asked instead', async () => {
  const shown: DeviceMessage[] = [];
  const request = vi.fn(async () => {});
  const route: Route = {
    request,
    async carry({ message, getNews }) {
      await sleep(1500);
      shown.push(getNews(message));
      return 'taken';
    },
  };
  const orders = new DeviceOrders(
    () => route,
    () => undefined,
  );
  void orders.give({ status: 'on' }, route);
  await pass(400);
  void orders.give({ status: 'off' }, route);
  await pass(1200);
  expect(shown).toEqual([{}]);
  expect(request).not.toHaveBeenCalled(); // it is just being told again
  await pass(60_000);
  expect(request).toHaveBeenCalledOnce();
  expect(shown.at(-1)).toEqual({ status: 'off' });
});

it('an order of another phone ends what this one still tries', async () => {
  const home = openHome();
  home.otherwise = refused;
  home.give(stop);
  home.orders.yieldTo({ type: 'status', cleaning: 'off' }); // only a report
  await pass(1500);
  home.orders.yieldTo({ cleaning: 'on' });
  home.otherwise = quick;
  await pass(60_000);
  expect(home.told()).toEqual([]);
});

describe('a phone that has stood still', () => {
  it.each<[string, number, DeviceMessage, Partial<Passage>, DeviceMessage[]]>([
    ['a press that it may still bring', 15, { status: 'on' }, lostSoon, [{ status: 'on' }]],
    ['a press that nobody expects any more', 25, { status: 'on' }, lostSoon, []],
    ['a press from before somebody set its clock back', -3600, { status: 'on' }, lostSoon, []],
    ['a stop that the device may still need', 25, stop, refused, [stop]],
    ['a stop after which somebody has caught the device', 35, stop, refused, []],
    ['a reset', 25, { action: 'reset', filter: true }, lostSoon, []],
  ])('knows %s, after %i s', async (_, seconds, message, passage, told) => {
    const home = openHome();
    home.passages.push({ known: 10, ...passage });
    home.give(message);
    await pass(100);
    standStill(seconds * 1000);
    home.questions = 0;
    await pass(60_000);
    expect(home.told()).toEqual(told);
    if (told.length === 0 && !message.action) expect(home.questions).toBe(1);
  });

  it('sends no new order twice because an old one has failed', async () => {
    const home = openHome();
    home.passages.push(lost);
    home.give({ status: 'on' });
    standStill(60_000);
    home.give({ status: 'off' });
    await pass(60_000);
    expect(home.told()).toEqual([{ status: 'off' }]);
  });

  it('starts no scene that it has stored before', async () => {
    const home = openHome();
    home.give({ type: 'routine', action: 'put', id: '0', scene: '117' });
    await pass(100);
    const start = { type: 'routine', action: 'start', id: '0' };
    expect(home.orders.isOutdated(start)).toBe(false);
    standStill(25_000);
    expect(home.orders.isOutdated(start)).toBe(true);
  });
});

it.each(Array.from({ length: 60 }, (_, seed) => seed + 1))('whatever the network does, %i', async (seed) => {
  const random = createRandom(seed);
  const pick = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)]!;
  const home = openHome();
  const asked: DeviceMessage = {};
  for (let order = 0; order < 12; order++) {
    const arrives = pick([5, 50, 400, 2500, 9000]);
    home.passages.push(pick([{ arrives, known: arrives + pick([5, 600]) }, lost, { ...lost, arrives }]));
    const message = { [pick(['status', 'brightness', 'mode'])]: order };
    Object.assign(asked, message);
    home.give(message);
    await pass(pick([0, 20, 200, 1500]));
  }
  await pass(120_000);
  expect(home.state()).toEqual(asked);
});

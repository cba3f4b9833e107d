import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { ProductIds } from '#/core/productIds';
import { sleep } from '#/core/time';
import { createRandom } from '../managers/testing/createRandom';
import type { DeviceMessage } from '../messages/deviceMessage';
import { PendingCommands } from './PendingCommands';
import type { DeliveryOutcome, Route } from './route';

/** What happens to one message: when it arrives, if at all, and when its outcome is known. */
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

/**
 * Simulates a device at the end of a route. The next of the `passages` decides what happens to each message. A lost
 * message is sent again through the cloud.
 */
function simulateDevice({ keepsOrder = false, productId = '' } = {}) {
  const received: [at: number, message: DeviceMessage][] = [];
  const passages: Passage[] = [];
  const cloud: DeviceMessage[] = [];
  const device = { isReached: true, usualPassage: quick, inFlight: 0, mostInFlight: 0, stateRequests: 0 };
  const start = Date.now();
  const receive = (message: DeviceMessage) => void received.push([Date.now() - start, message]);
  const route: Route = {
    keepsOrder,
    async request() {
      device.stateRequests++;
    },
    async deliver({ message, getRest }) {
      const { arrives, known, outcome = 'taken' } = passages.shift() ?? device.usualPassage;
      device.mostInFlight = Math.max(device.mostInFlight, ++device.inFlight);
      if (arrives !== undefined) setTimeout(() => receive(message), arrives);
      await sleep(known);
      device.inFlight--;
      const rest = outcome === 'lost' && getRest();
      if (!rest) return outcome;
      cloud.push(rest);
      receive(rest);
      return 'taken';
    },
  };
  const pendingCommands = new PendingCommands(
    () => (device.isReached ? route : undefined),
    () => productId,
  );
  return Object.assign(device, {
    passages,
    cloud,
    received,
    pendingCommands,
    submit: (message: DeviceMessage) => void pendingCommands.submit(message, route),
    receivedMessages: () => received.map(([, message]) => message),
    /** The state of a device that applies each message as it arrives. */
    state: (): DeviceMessage => Object.assign({}, ...received.map(([, message]) => message)),
  });
}

const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);
/** Simulates a sleeping phone: the clock goes on, but no timer fires. */
const sleepPhone = (milliseconds: number) => void vi.setSystemTime(Date.now() + milliseconds);
const [drive, stop, dock] = [{ direction: 1 }, { cleaning: 'off' }, { workingmode: 9 }];

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

describe('a vacuum ends up stopped after a short drive', () => {
  it.each<[string, Passage[], DeviceMessage[]]>([
    ['with a good network', [quick, quick], [drive, stop]],
    ['when "drive" arrives late', [late, quick], [stop, drive, stop]],
    ['when "drive" is lost, and is not sent again', [lost, quick], [stop, stop]],
    ['when the stop is refused', [quick, refused], [drive, stop]],
    ['when the stop is lost', [quick, lost], [drive, stop]],
    ['when everything goes wrong', [late, refused, refused], [drive, stop]],
    [
      'when it accepts a stop before "drive" arrives, and refuses the next one',
      [late, { arrives: 5, known: 990 }, refused],
      [stop, drive, stop],
    ],
  ])('%s', async (_, passages, expected) => {
    const device = simulateDevice();
    device.passages.push(...passages);
    device.submit(drive);
    await pass(200);
    device.submit(stop);
    await pass(60_000);
    expect(device.receivedMessages()).toEqual(expected);
    expect(device.cloud).toEqual([]);
  });

  it.each<[string, DeviceMessage]>([
    ['drive', drive],
    ['dock', dock],
    ['clean', { cleaning: 'on' }],
  ])('unless it gets a new command while the stop is being retried: %s', async (_, next) => {
    const device = simulateDevice();
    device.usualPassage = refused;
    device.submit(stop);
    await pass(2500);
    device.usualPassage = quick;
    device.submit(next);
    await pass(60_000);
    expect(device.receivedMessages()).toEqual([next]);
  });

  it.each([
    [20_000, [stop]],
    [40_000, []],
  ])('even if it was out of reach for %i ms, unless the stop has expired by then', async (time, expected) => {
    const device = simulateDevice();
    device.isReached = false;
    void device.pendingCommands.submit(stop, undefined);
    void device.pendingCommands.submit(drive, undefined);
    void device.pendingCommands.submit(stop, undefined);
    await pass(time);
    device.isReached = true;
    await pass(60_000);
    expect(device.receivedMessages()).toEqual(expected);
  });
});

it.each([
  ['that may overtake each other', {}, 2],
  ['that keep their order', { keepsOrder: true }, 1],
])('dragging a slider for five seconds builds no queue, with messages %s', async (_, options, most) => {
  const device = simulateDevice(options);
  device.usualPassage = { arrives: 300, known: 300 };
  for (let percentage = 1; percentage <= 25; percentage++) {
    device.submit({ brightness: { percentage } });
    await pass(200);
  }
  await pass(800);
  expect(device.state()).toEqual({ brightness: { percentage: 25 } });
  expect(device.mostInFlight).toBe(most);
});

it('sends only those parts of a lost command through the cloud that no newer command has replaced', async () => {
  const device = simulateDevice();
  device.passages.push(lost);
  device.submit({ mode: 'rgb', color: 'red', brightness: 5 });
  await pass(500);
  device.submit({ color: 'blue' });
  await pass(60_000);
  expect(device.cloud).toEqual([{ mode: 'rgb', brightness: 5 }]);
  expect(device.state()).toEqual({ mode: 'rgb', color: 'blue', brightness: 5 });
});

it('sends commands that replace nothing, such as resets, exactly once', async () => {
  const device = simulateDevice();
  const reset = { action: 'reset', filter: true };
  device.passages.push(late, late, late);
  for (const message of [reset, { type: 'factory_reset' }, reset]) device.submit(message);
  await pass(60_000);
  expect(device.receivedMessages()).toEqual([reset, { type: 'factory_reset' }, reset]);
});

it('a later command overrides a scene, which can then no longer be started', async () => {
  const device = simulateDevice();
  const scene = { type: 'routine', action: 'put', id: '0', scene: '117' };
  const start = { type: 'routine', action: 'start', id: '0' };
  device.passages.push(late);
  device.submit(scene);
  expect(device.pendingCommands.isOutdated(start)).toBe(false);
  await pass(200);
  device.submit({ status: 'off' });
  await pass(60_000);
  expect(device.receivedMessages()).toEqual([{ status: 'off' }, scene, { status: 'off' }]);
  expect(device.pendingCommands.isOutdated(start)).toBe(true);
});

it.each<[string, string, DeviceMessage, boolean]>([
  ['lamp', '@tovra.lighting.rgb-cw-ww.e27', { color: 'blue' }, false],
  ['purifier', ProductIds.AIR_PUVRA, { color: 'blue' }, true],
  ['purifier', ProductIds.AIR_PUVRA, { p_level: 3 }, false],
])('a lost scene of a %s (%s) is still sent through the cloud after the command %j: %s', async (...row) => {
  const [, productId, message, isKept] = row;
  const device = simulateDevice({ productId });
  const scene = { type: 'routine', action: 'put', id: '0', scene: '117' };
  device.passages.push(lostSoon);
  device.submit(scene);
  await pass(200);
  device.submit(message);
  expect(device.pendingCommands.isOutdated({ type: 'routine', action: 'start', id: '0' })).toBe(!isKept);
  await pass(60_000);
  expect(device.cloud).toEqual(isKept ? [scene] : []);
});

it('does not show a late answer to an earlier command, but requests the state', async () => {
  const shown: DeviceMessage[] = [];
  const request = vi.fn(async () => {});
  const route: Route = {
    request,
    async deliver({ message, dropStaleValues }) {
      await sleep(1500);
      shown.push(dropStaleValues(message));
      return 'taken';
    },
  };
  const pendingCommands = new PendingCommands(
    () => route,
    () => undefined,
  );
  void pendingCommands.submit({ status: 'on' }, route);
  await pass(400);
  void pendingCommands.submit({ status: 'off' }, route);
  await pass(1200);
  expect(shown).toEqual([{}]);
  expect(request).not.toHaveBeenCalled(); // the last command is still being sent again
  await pass(60_000);
  expect(request).toHaveBeenCalledOnce();
  expect(shown.at(-1)).toEqual({ status: 'off' });
});

it('a command from another phone ends this phone’s retries', async () => {
  const device = simulateDevice();
  device.usualPassage = refused;
  device.submit(stop);
  device.pendingCommands.dropReplacedBy({ type: 'status', cleaning: 'off' }); // only a report
  await pass(1500);
  device.pendingCommands.dropReplacedBy({ cleaning: 'on' });
  device.usualPassage = quick;
  await pass(60_000);
  expect(device.receivedMessages()).toEqual([]);
});

describe('a phone that has slept', () => {
  it.each<[string, number, DeviceMessage, Partial<Passage>, DeviceMessage[]]>([
    ['a press that has not expired', 15, { status: 'on' }, lostSoon, [{ status: 'on' }]],
    ['an expired press', 25, { status: 'on' }, lostSoon, []],
    ['a press from before its clock was set back', -3600, { status: 'on' }, lostSoon, []],
    ['a stop, which expires later', 25, stop, refused, [stop]],
    ['an expired stop', 35, stop, refused, []],
    ['a reset', 25, { action: 'reset', filter: true }, lostSoon, []],
  ])('sends only what has not expired: %s, after %i s', async (_, seconds, message, passage, expected) => {
    const device = simulateDevice();
    device.passages.push({ known: 10, ...passage });
    device.submit(message);
    await pass(100);
    sleepPhone(seconds * 1000);
    device.stateRequests = 0;
    await pass(60_000);
    expect(device.receivedMessages()).toEqual(expected);
    if (expected.length === 0 && !message.action) expect(device.stateRequests).toBe(1);
  });

  it('sends a new command only once, even if an expired one fails', async () => {
    const device = simulateDevice();
    device.passages.push(lost);
    device.submit({ status: 'on' });
    sleepPhone(60_000);
    device.submit({ status: 'off' });
    await pass(60_000);
    expect(device.receivedMessages()).toEqual([{ status: 'off' }]);
  });

  it('does not start a scene that it stored before it slept', async () => {
    const device = simulateDevice();
    device.submit({ type: 'routine', action: 'put', id: '0', scene: '117' });
    await pass(100);
    const start = { type: 'routine', action: 'start', id: '0' };
    expect(device.pendingCommands.isOutdated(start)).toBe(false);
    sleepPhone(25_000);
    expect(device.pendingCommands.isOutdated(start)).toBe(true);
  });
});

it.each(Array.from({ length: 60 }, (_, seed) => seed + 1))(
  'leaves the device in the last requested state, whatever the network does (seed %i)',
  async (seed) => {
    const random = createRandom(seed);
    const pick = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)]!;
    const device = simulateDevice();
    const expected: DeviceMessage = {};
    for (let value = 0; value < 12; value++) {
      const arrives = pick([5, 50, 400, 2500, 9000]);
      device.passages.push(pick([{ arrives, known: arrives + pick([5, 600]) }, lost, { ...lost, arrives }]));
      const message = { [pick(['status', 'brightness', 'mode'])]: value };
      Object.assign(expected, message);
      device.submit(message);
      await pass(pick([0, 20, 200, 1500]));
    }
    await pass(120_000);
    expect(device.state()).toEqual(expected);
  },
);

import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { fetchState, getValueByEndpoint, sendCommand, sendReset, setValue } from './deviceOperations';
import { openTestHome, type TestDevice, type TestHome } from './testing/openTestHome';

let home: TestHome;
let lamp: TestDevice;
const routine = (action: string, id?: string) =>
  sendCommand('lamp', 'routine', { action, ...(id && { id, scene: '', commands: 's 1;' }) })!;

/** What becomes of commands, by their order. */
function follow(...commands: Promise<true>[]): unknown[] {
  const outcomes: unknown[] = commands.map(() => 'waiting');
  commands.forEach((command, index) => {
    command.then(
      (outcome) => (outcomes[index] = outcome),
      (error) => (outcomes[index] = error),
    );
  });
  return outcomes;
}

beforeEach(() => {
  home = openTestHome();
  lamp = home.addDevice('lamp', {}, 1);
});
afterEach(() => home.close());

test('a command waits for its turn, so that each gets the answer meant for it', async () => {
  const outcomes = follow(
    routine('put', '201'),
    routine('put', '202'),
    routine('delete', '7'),
    routine('list'),
  );
  expect(lamp.heard).toHaveLength(1);
  await home.pass(100);
  expect(outcomes).toEqual([true, 'No routine slots left', 'No routine with id 7', true]);
});

test('effects overtake the routines that wait, with all their steps', async () => {
  follow(routine('put', '201'), routine('list'), routine('list'));
  const play = async () => {
    await routine('put', '0');
    await routine('start', '0');
  };
  void play();
  await home.pass(100);
  expect(lamp.takeOrders()).toEqual(['put 201', 'put 0', 'start 0', 'list', 'list']);
});

test('a count ends with the number of slots, and holds nobody up', async () => {
  const outcomes = follow(routine('count'), routine('list'));
  await home.pass(100);
  expect(outcomes).toEqual([true, true]);
  expect(home.record('lamp').openSlotCount).toBe(6);
});

test('silence counts from the sending, and a late answer changes nothing', async () => {
  lamp.interfere = () => null;
  const outcomes = follow(routine('put', '201'), routine('put', '202'));
  await home.pass(9999);
  expect(outcomes).toEqual(['waiting', 'waiting']);
  await home.pass(2);
  lamp.interfere = () => undefined;
  expect(outcomes).toEqual(['TIMEOUT', 'waiting']);
  await home.pass(9998);
  expect(outcomes).toEqual(['TIMEOUT', 'waiting']);
  await home.pass(10);
  lamp.handleStateResponse({ type: 'success' });
  await home.pass(10);
  expect(outcomes).toEqual(['TIMEOUT', 'TIMEOUT']);
});

test('a scene that waited while the phone stood still starts no more, but a routine is stored', async () => {
  lamp.interfere = () => null;
  const outcomes = follow(routine('list'), routine('put', '201'), routine('put', '0'));
  vi.setSystemTime(Date.now() + 60_000);
  lamp.interfere = () => undefined;
  await home.pass(10_100);
  expect(outcomes).toEqual(['TIMEOUT', true, 'TIMEOUT']);
  expect(lamp.takeOrders()).toEqual(['list', 'put 201']);
});

test('a device that is back on a new link need not wait for what the old one did not answer', async () => {
  lamp.interfere = () => null;
  const outcomes = follow(routine('put', '201'));
  await home.pass(3000);
  const again = home.addDevice('lamp');
  follow(routine('put', '0'));
  expect(again.takeOrders()).toEqual(['put 0']);
  await home.pass(6000);
  expect(outcomes).toEqual(['waiting']);
  await home.pass(1000);
  expect(outcomes).toEqual(['TIMEOUT']);
});

test('on a link that was gone for a moment the next command is no answer to the one before', async () => {
  lamp.interfere = () => null;
  const lost = follow(routine('put', '201'));
  home.connect(lamp, { status: 'offline' });
  home.connect(lamp);
  lamp.interfere = () => undefined;
  const next = follow(routine('list'));
  await home.pass(9900);
  expect([lost, next]).toEqual([['waiting'], ['waiting']]);
  await home.pass(200);
  expect([lost, next]).toEqual([['TIMEOUT'], [true]]);
});

test('a device that went away gets nothing, and who waits for it is told', async () => {
  const outcomes = follow(routine('put', '201'), routine('list'));
  home.connect(lamp, { status: 'offline' });
  await home.pass(100);
  expect(outcomes).toEqual([true, 'TIMEOUT']);

  expect(sendCommand('lamp', 'routine', { action: 'list' })).toBeUndefined();
  expect(await setValue('lamp', 'status', 'on')).toBeUndefined();
  expect(await getValueByEndpoint('lamp', { path: 'x', method: 'GET' })).toBeUndefined();
  fetchState('lamp');
  expect([lamp.heard.length, lamp.request.mock.calls.length]).toEqual([1, 0]);
});

test.each([
  ['local', 'status', 'off', undefined, '{"type":"request","status":"off"}'],
  ['cloud', 'status', 'off', undefined, '{"status":"off"}'],
  ['local', 'color', 1, { status: 'on', level: 2 }, '{"type":"request","status":"on","level":2,"color":1}'],
  ['cloud', 'status', 'off', { status: 'on', level: 2 }, '{"status":"off","level":2}'],
] as const)('over a %s link %s becomes %j beside %j', async (type, key, value, additional, sent) => {
  home.connect(lamp, { type });
  await setValue('lamp', key, value, undefined, additional);
  expect(JSON.stringify(lamp.heard[0])).toBe(sent);
});

test('a value that the product does not have is not written', async () => {
  await setValue('lamp', '', 'on');
  expect(lamp.heard).toEqual([]);
});

test('the cloud is asked only on demand, and resets nothing', () => {
  home.connect(lamp, { type: 'cloud' });
  fetchState('lamp');
  sendReset('lamp');
  expect([lamp.request.mock.calls.length, lamp.heard]).toEqual([0, []]);
  fetchState('lamp', true);
  home.connect(lamp);
  fetchState('lamp');
  sendReset('lamp');
  expect([lamp.request.mock.calls.length, lamp.heard]).toEqual([2, [{ type: 'factory_reset' }]]);
});

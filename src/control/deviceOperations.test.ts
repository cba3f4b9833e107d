import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { fetchState, getValueByEndpoint, sendCommand, sendReset, setValue } from './deviceOperations';
import { openTestHome, type TestDevice, type TestHome } from './testing/openTestHome';

let home: TestHome;
let lamp: TestDevice;
const routine = (action: string, id?: string) =>
  sendCommand('lamp', 'routine', { action, ...(id && { id, scene: '', commands: 's 1;' }) })!;

/** Returns the outcomes of the commands, in their order. The list is updated when a command ends. */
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

test('commands are sent one at a time, so that each gets its own answer', async () => {
  const outcomes = follow(
    routine('put', '201'),
    routine('put', '202'),
    routine('delete', '7'),
    routine('list'),
  );
  expect(lamp.received).toHaveLength(1);
  await home.pass(100);
  expect(outcomes).toEqual([true, 'No routine slots left', 'No routine with id 7', true]);
});

test('all steps of an effect are sent before the routines that are waiting', async () => {
  follow(routine('put', '201'), routine('list'), routine('list'));
  const play = async () => {
    await routine('put', '0');
    await routine('start', '0');
  };
  void play();
  await home.pass(100);
  expect(lamp.takeCommands()).toEqual(['put 201', 'put 0', 'start 0', 'list', 'list']);
});

test('a count command ends when the device reports its number of slots, and blocks no other command', async () => {
  const outcomes = follow(routine('count'), routine('list'));
  await home.pass(100);
  expect(outcomes).toEqual([true, true]);
  expect(home.record('lamp').openSlotCount).toBe(6);
});

test('the timeout begins when a command is sent, and a late answer is ignored', async () => {
  lamp.overrideAnswer = () => null;
  const outcomes = follow(routine('put', '201'), routine('put', '202'));
  await home.pass(9999);
  expect(outcomes).toEqual(['waiting', 'waiting']);
  await home.pass(2);
  lamp.overrideAnswer = () => undefined;
  expect(outcomes).toEqual(['TIMEOUT', 'waiting']);
  await home.pass(9998);
  expect(outcomes).toEqual(['TIMEOUT', 'waiting']);
  await home.pass(10);
  lamp.handleStateResponse({ type: 'success' });
  await home.pass(10);
  expect(outcomes).toEqual(['TIMEOUT', 'TIMEOUT']);
});

test('after the phone was frozen, a waiting scene is dropped, but a routine is stored', async () => {
  lamp.overrideAnswer = () => null;
  const outcomes = follow(routine('list'), routine('put', '201'), routine('put', '0'));
  vi.setSystemTime(Date.now() + 60_000);
  lamp.overrideAnswer = () => undefined;
  await home.pass(10_100);
  expect(outcomes).toEqual(['TIMEOUT', true, 'TIMEOUT']);
  expect(lamp.takeCommands()).toEqual(['list', 'put 201']);
});

test('commands on a new link don’t wait for answers that never came on the old one', async () => {
  lamp.overrideAnswer = () => null;
  const outcomes = follow(routine('put', '201'));
  await home.pass(3000);
  const again = home.addDevice('lamp');
  follow(routine('put', '0'));
  expect(again.takeCommands()).toEqual(['put 0']);
  await home.pass(6000);
  expect(outcomes).toEqual(['waiting']);
  await home.pass(1000);
  expect(outcomes).toEqual(['TIMEOUT']);
});

test('after a short interruption, the next answer isn’t taken for that of the previous command', async () => {
  lamp.overrideAnswer = () => null;
  const lost = follow(routine('put', '201'));
  home.connect(lamp, { status: 'offline' });
  home.connect(lamp);
  lamp.overrideAnswer = () => undefined;
  const next = follow(routine('list'));
  await home.pass(9900);
  expect([lost, next]).toEqual([['waiting'], ['waiting']]);
  await home.pass(200);
  expect([lost, next]).toEqual([['TIMEOUT'], [true]]);
});

test('nothing is sent to a device that is out of reach, and waiting commands reject', async () => {
  const outcomes = follow(routine('put', '201'), routine('list'));
  home.connect(lamp, { status: 'offline' });
  await home.pass(100);
  expect(outcomes).toEqual([true, 'TIMEOUT']);

  expect(sendCommand('lamp', 'routine', { action: 'list' })).toBeUndefined();
  expect(await setValue('lamp', 'status', 'on')).toBeUndefined();
  expect(await getValueByEndpoint('lamp', { path: 'x', method: 'GET' })).toBeUndefined();
  fetchState('lamp');
  expect([lamp.received.length, lamp.request.mock.calls.length]).toEqual([1, 0]);
});

test.each([
  ['local', 'status', 'off', undefined, '{"type":"request","status":"off"}'],
  ['cloud', 'status', 'off', undefined, '{"status":"off"}'],
  ['local', 'color', 1, { status: 'on', level: 2 }, '{"type":"request","status":"on","level":2,"color":1}'],
  ['cloud', 'status', 'off', { status: 'on', level: 2 }, '{"status":"off","level":2}'],
] as const)('over a %s link, sends %s as %j, along with %j', async (type, key, value, additional, sent) => {
  home.connect(lamp, { type });
  await setValue('lamp', key, value, undefined, additional);
  expect(JSON.stringify(lamp.received[0])).toBe(sent);
});

test('a property that the product doesn’t have is not sent', async () => {
  await setValue('lamp', '', 'on');
  expect(lamp.received).toEqual([]);
});

test('the state is only requested from the cloud on demand, and no reset is sent through it', () => {
  home.connect(lamp, { type: 'cloud' });
  fetchState('lamp');
  sendReset('lamp');
  expect([lamp.request.mock.calls.length, lamp.received]).toEqual([0, []]);
  fetchState('lamp', true);
  home.connect(lamp);
  fetchState('lamp');
  sendReset('lamp');
  expect([lamp.request.mock.calls.length, lamp.received]).toEqual([2, [{ type: 'factory_reset' }]]);
});

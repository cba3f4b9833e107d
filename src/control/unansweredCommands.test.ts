import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { openTestHome, type TestDevice, type TestHome } from './testing/openTestHome';
import { sendToLamp } from './testing/sendToLamp';

// The lamp doesn't answer in these tests. "put 201" should store a routine in its slot 201.

let home: TestHome;
let lamp: TestDevice;
let start: number;
beforeEach(() => {
  home = openTestHome();
  lamp = home.addDevice('lamp');
  lamp.ignore();
  start = Date.now();
});
afterEach(() => home.close());

/** Lets time pass until this second of the test. */
const untilSecond = (second: number) => home.pass(start + 1000 * second - Date.now());

it('a command fails after ten seconds without an answer', async () => {
  const command = sendToLamp('put 201');

  await untilSecond(9.999);
  expect(command.outcome).toBe('waiting');

  await untilSecond(10);
  expect(command.outcome).toBe('TIMEOUT');
});

it('the next command is sent after these ten seconds, and has ten seconds of its own', async () => {
  sendToLamp('put 201');
  const next = sendToLamp('put 202');

  await untilSecond(9.9);
  expect(lamp.takeCommands()).toEqual(['put 201']);

  await untilSecond(19.9);
  expect(lamp.takeCommands()).toEqual(['put 202']);
  expect(next.outcome).toBe('waiting');

  await untilSecond(20.1);
  expect(next.outcome).toBe('TIMEOUT');
});

it('a late answer does not count for the next command', async () => {
  const first = sendToLamp('put 201');
  await untilSecond(11);
  lamp.handleStateResponse({ type: 'success' }); // Answers don't say which command they belong to.

  const next = sendToLamp('put 202');
  await untilSecond(12);

  expect(first.outcome).toBe('TIMEOUT');
  expect(next.outcome).toBe('waiting');
});

// The late answer could only arrive over the old link, so the app doesn't have to wait for it.
it('the next command is sent at once if the lamp opens a new link', async () => {
  sendToLamp('put 201');
  await untilSecond(3);

  const newLink = lampOpensNewLink();
  sendToLamp('put 202');

  expect(newLink.takeCommands()).toEqual(['put 202']);
});

it('a command still fails after ten seconds if the lamp opens a new link in the meantime', async () => {
  const command = sendToLamp('put 201');
  await untilSecond(3);
  lampOpensNewLink();

  await untilSecond(9.999);
  expect(command.outcome).toBe('waiting');

  await untilSecond(10);
  expect(command.outcome).toBe('TIMEOUT');
});

it('the next command waits for the ten seconds if the old link was only interrupted', async () => {
  const first = sendToLamp('put 201');
  home.connect(lamp, { status: 'offline' });
  home.connect(lamp);
  lamp.recover(); // From now on, the lamp answers.
  const next = sendToLamp('list');

  await untilSecond(9.9);
  expect(first.outcome).toBe('waiting');
  expect(next.outcome).toBe('waiting');

  await untilSecond(10.1);
  expect(first.outcome).toBe('TIMEOUT');
  expect(next.outcome).toBe('success');
});

it('a routine that has waited while the phone was frozen is still sent, but a scene is not', async () => {
  const first = sendToLamp('put 201');
  const routine = sendToLamp('put 202');
  const scene = sendToLamp('put 0'); // Slot 0 is for the scene that the user wants to see now.

  freezePhone({ seconds: 60 });
  lamp.recover(); // From now on, the lamp answers.
  await home.pass(11_000);

  expect(lamp.takeCommands()).toEqual(['put 201', 'put 202']);
  expect(first.outcome).toBe('TIMEOUT');
  expect(routine.outcome).toBe('success');
  expect(scene.outcome).toBe('TIMEOUT');
});

/** Connects the same lamp again, over a link of its own. The old link still exists. */
function lampOpensNewLink(): TestDevice {
  return home.addDevice('lamp');
}

/** While a phone is frozen, its clock goes on, but its timers stand still. */
function freezePhone({ seconds }: { seconds: number }): void {
  vi.setSystemTime(Date.now() + seconds * 1000);
}

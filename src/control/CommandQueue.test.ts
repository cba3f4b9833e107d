import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { sendCommand } from './deviceOperations';
import { openTestHome, type TestDevice, type TestHome } from './testing/openTestHome';
import { sendToLamp } from './testing/sendToLamp';

// A lamp stores each routine in a slot: "put 201" fills slot 201. Slot 0 is for the scene that the user wants to see
// now, which is started with "start 0".

let home: TestHome;
let lamp: TestDevice;
beforeEach(() => {
  home = openTestHome();
  lamp = home.addDevice('lamp');
});
afterEach(() => home.close());

// Answers don't say which command they belong to.
it('a command is only sent when the last one has been answered, so that each gets its own answer', async () => {
  lamp = home.addDevice('lamp', { slotCount: 1 }); // for a single routine

  const putFirst = sendToLamp('put 201');
  const putSecond = sendToLamp('put 202');
  const deleteMissing = sendToLamp('delete 7');
  const list = sendToLamp('list');
  expect(lamp.received).toHaveLength(1);

  await home.untilAnswered();
  expect(putFirst.outcome).toBe('success');
  expect(putSecond.outcome).toBe('No routine slots left');
  expect(deleteMissing.outcome).toBe('No routine with id 7');
  expect(list.outcome).toBe('success');
});

it('a scene is stored and started before commands that are still waiting', async () => {
  sendToLamp('put 201'); // is sent at once
  sendToLamp('list');
  sendToLamp('put 0', { next: 'start 0' }); // the scene
  await home.untilAnswered();

  expect(lamp.takeCommands()).toEqual(['put 201', 'put 0', 'start 0', 'list']);
});

it('the request for the number of free slots ends when the number arrives', async () => {
  const count = sendToLamp('count');
  const list = sendToLamp('list');
  await home.untilAnswered();

  expect(count.outcome).toBe('success');
  expect(list.outcome).toBe('success');
});

it('the app only uses six slots of a newer lamp, although the lamp has twelve', async () => {
  home.addDevice('lamp', { slotCount: 12 });

  sendToLamp('count'); // The lamp reports its twelve slots.
  await home.untilAnswered();

  expect(home.record('lamp').openSlotCount).toBe(6);
});

describe('if a lamp goes out of reach,', () => {
  it('waiting commands fail, and the one that was sent can still succeed', async () => {
    const sent = sendToLamp('put 201');
    const waiting = sendToLamp('list');
    home.connect(lamp, { status: 'offline' });
    await home.untilAnswered();

    expect(sent.outcome).toBe('success');
    expect(waiting.outcome).toBe('TIMEOUT');
  });

  it('new commands are not sent', () => {
    home.connect(lamp, { status: 'offline' });

    expect(sendCommand('lamp', 'routine', { action: 'list' })).toBeUndefined();
    expect(lamp.received).toEqual([]);
  });
});

import { beforeEach, describe, expect, it, vi } from 'vitest';
import { sendCommand } from './deviceOperations';
import { openTestHome, type TestDevice, type TestHome } from './testing/openTestHome';

// A lamp stores each routine in a slot: "put 201" fills slot 201. Slot 0 is for the scene that the user wants to see
// now, which is started with "start 0". Answers don't say which command they belong to, so the app only sends a command
// when the last one has been answered.

let home: TestHome;
let lamp: TestDevice;
let start: number;
beforeEach(() => {
  home = openTestHome();
  lamp = home.addDevice('lamp');
  start = Date.now();
});

/** Lets time pass until this second of the test. */
const untilSecond = (second: number) => home.pass(start + 1000 * second - Date.now());

/** Sends a command to the lamp. The `outcome` is "waiting", "success" or the text of the error. */
function send(action: string, slot?: number) {
  const fields = slot === undefined ? {} : { id: String(slot), scene: '', commands: 's 1;' };
  const answer = sendCommand('lamp', 'routine', { action, ...fields })!;
  const command = { answer, outcome: 'waiting' };
  answer.then(
    () => (command.outcome = 'success'),
    (error) => (command.outcome = error),
  );
  return command;
}

it('each command gets its own answer', async () => {
  const put = send('put', 201);
  const delete7 = send('delete', 7);
  const delete8 = send('delete', 8);
  const list = send('list');
  expect(lamp.takeCommands()).toEqual(['put 201']);

  await home.untilAnswered();
  expect(put.outcome).toBe('success');
  expect(delete7.outcome).toBe('No routine with id 7');
  expect(delete8.outcome).toBe('No routine with id 8');
  expect(list.outcome).toBe('success');
});

it('a scene is stored and started before commands that are still waiting', async () => {
  send('put', 201); // is sent at once
  send('list');
  void send('put', 0).answer.then(() => send('start', 0));
  await home.untilAnswered();

  expect(lamp.takeCommands()).toEqual(['put 201', 'put 0', 'start 0', 'list']);
});

it('commands for scenes keep their order', async () => {
  send('put', 201); // is sent at once
  send('put', 0);
  send('start', 0);
  await home.untilAnswered();

  expect(lamp.takeCommands()).toEqual(['put 201', 'put 0', 'start 0']);
});

it('the request for the number of free slots ends when the number arrives', async () => {
  const count = send('count');
  const list = send('list');
  await home.untilAnswered();

  expect(count.outcome).toBe('success');
  expect(list.outcome).toBe('success');
});

describe('if a lamp goes out of reach,', () => {
  it('waiting commands fail, and the one that was sent can still succeed', async () => {
    const sent = send('put', 201);
    const waiting = send('list');
    home.setConnection('lamp', { status: 'offline' });
    await home.untilAnswered();

    expect(sent.outcome).toBe('success');
    expect(waiting.outcome).toBe('TIMEOUT');
  });

  it('new commands are not sent', () => {
    home.setConnection('lamp', { status: 'offline' });

    expect(sendCommand('lamp', 'routine', { action: 'list' })).toBeUndefined();
    expect(lamp.received).toEqual([]);
  });
});

describe('if a lamp doesn’t answer,', () => {
  beforeEach(() => lamp.ignore());

  it('a command fails after ten seconds', async () => {
    const command = send('put', 201);

    await untilSecond(9.999);
    expect(command.outcome).toBe('waiting');

    await untilSecond(10);
    expect(command.outcome).toBe('TIMEOUT');
  });

  it('the next command is sent after these ten seconds, and has ten seconds of its own', async () => {
    send('put', 201);
    const next = send('put', 202);

    await untilSecond(9.9);
    expect(lamp.takeCommands()).toEqual(['put 201']);

    await untilSecond(19.9);
    expect(lamp.takeCommands()).toEqual(['put 202']);
    expect(next.outcome).toBe('waiting');

    await untilSecond(20.1);
    expect(next.outcome).toBe('TIMEOUT');
  });

  it('a late answer does not count for the next command', async () => {
    const first = send('put', 201);
    await untilSecond(11);
    lamp.handleStateResponse({ type: 'success' });

    const next = send('put', 202);
    await untilSecond(12);

    expect(first.outcome).toBe('TIMEOUT');
    expect(next.outcome).toBe('waiting');
  });

  it('the next command waits for the ten seconds even if the lamp was out of reach for a moment', async () => {
    const first = send('put', 201);
    home.setConnection('lamp', { status: 'offline' });
    home.setConnection('lamp');
    lamp.recover(); // From now on, the lamp answers.
    const next = send('list');

    await untilSecond(9.9);
    expect(first.outcome).toBe('waiting');
    expect(next.outcome).toBe('waiting');

    await untilSecond(10.1);
    expect(first.outcome).toBe('TIMEOUT');
    expect(next.outcome).toBe('success');
  });

  it('a routine that has waited while the phone was frozen is still sent, but a scene is not', async () => {
    const first = send('put', 201);
    const routine = send('put', 202);
    const scene = send('put', 0);

    vi.setSystemTime(Date.now() + 60_000); // A frozen phone's clock goes on, even if its timers stand still.
    lamp.recover(); // From now on, the lamp answers.
    await home.pass(11_000);

    expect(lamp.takeCommands()).toEqual(['put 201', 'put 202']);
    expect(first.outcome).toBe('TIMEOUT');
    expect(routine.outcome).toBe('success');
    expect(scene.outcome).toBe('TIMEOUT');
  });
});

// A late answer could only arrive over the old link, so the app doesn't have to wait for it.
describe('if a lamp opens a new link instead of answering,', () => {
  const openNewLink = () => home.addDevice('lamp'); // replaces the old link
  beforeEach(() => lamp.ignore());

  it('the next command is sent at once', async () => {
    send('put', 201);
    await untilSecond(3);

    const newLink = openNewLink();
    send('put', 202);

    expect(newLink.takeCommands()).toEqual(['put 202']);
  });

  it('a third command waits for the answer to the second, even after the first has failed', async () => {
    send('put', 201);
    await untilSecond(3);

    const newLink = openNewLink();
    newLink.ignore();
    send('put', 202);
    send('put', 203);
    await untilSecond(11); // the first command has failed after ten seconds

    expect(newLink.takeCommands()).toEqual(['put 202']);
  });

  it('the unanswered command still fails after ten seconds', async () => {
    const command = send('put', 201);
    await untilSecond(3);
    openNewLink();

    await untilSecond(9.999);
    expect(command.outcome).toBe('waiting');

    await untilSecond(10);
    expect(command.outcome).toBe('TIMEOUT');
  });
});

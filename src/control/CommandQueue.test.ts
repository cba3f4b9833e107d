import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { sendCommand } from './deviceOperations';
import { openTestHome, type TestDevice, type TestHome } from './testing/openTestHome';

// Answers don't say which command they belong to, so a device only gets the next command after it has answered the last
// one. Routines have a slot each. Slot 0 is for scenes, which overtake other commands, because a user waits for them.

const TEN_SECONDS = 10_000;
const SCENE_SLOT = 0;

let home: TestHome;
let lamp: TestDevice;
beforeEach(() => {
  home = openTestHome();
  lamp = home.addDevice('lamp');
});
afterEach(() => home.close());

interface Command {
  /** "waiting", "success" or an error. */
  outcome: unknown;
}

function send(action: 'put' | 'start' | 'delete' | 'list' | 'count', slot?: number): Command {
  const command: Command = { outcome: 'waiting' };
  const fields = slot === undefined ? {} : { id: String(slot), scene: '', commands: 's 1;' };
  sendCommand('lamp', 'routine', { action, ...fields })!.then(
    (answer) => {
      command.outcome = answer === true ? 'success' : answer;
    },
    (error) => {
      command.outcome = error;
    },
  );
  return command;
}

it('commands are sent one at a time, so that each gets its own answer', async () => {
  lamp = home.addDevice('lamp', { slotCount: 1 });
  const putFirst = send('put', 201);
  const putSecond = send('put', 202);
  const deleteMissing = send('delete', 7);
  const list = send('list');
  expect(lamp.received).toHaveLength(1);

  await home.untilAnswered();
  expect(putFirst.outcome).toBe('success');
  expect(putSecond.outcome).toBe('No routine slots left');
  expect(deleteMissing.outcome).toBe('No routine with id 7');
  expect(list.outcome).toBe('success');
});

it('a scene is stored and started before commands that are still waiting', async () => {
  send('put', 201);
  send('list');
  const playScene = async () => {
    await sendCommand('lamp', 'routine', { action: 'put', id: String(SCENE_SLOT), commands: 's 1;' });
    await sendCommand('lamp', 'routine', { action: 'start', id: String(SCENE_SLOT) });
  };
  void playScene();
  await home.untilAnswered();

  expect(lamp.takeCommands()).toEqual(['put 201', 'put 0', 'start 0', 'list']);
});

it('the request for the number of slots ends when the number arrives', async () => {
  const count = send('count');
  const list = send('list');
  await home.untilAnswered();

  expect(count.outcome).toBe('success');
  expect(list.outcome).toBe('success');
  // The app uses six slots of a newer lamp, whatever number the lamp reports.
  expect(home.record('lamp').openSlotCount).toBe(6);
});

describe('if a lamp doesn’t answer a command,', () => {
  let unanswered: Command;
  beforeEach(() => {
    lamp.ignore();
    unanswered = send('put', 201);
  });

  it('the command fails after ten seconds', async () => {
    await home.pass(TEN_SECONDS - 1);
    expect(unanswered.outcome).toBe('waiting');

    await home.pass(1);
    expect(unanswered.outcome).toBe('TIMEOUT');
  });

  it('the next command is sent after these ten seconds, and has ten seconds of its own', async () => {
    const next = send('put', 202);
    await home.pass(TEN_SECONDS - 1);
    expect(lamp.takeCommands()).toEqual(['put 201']);
    await home.pass(1);

    await home.pass(TEN_SECONDS - 1);
    expect(lamp.takeCommands()).toEqual(['put 202']);
    expect(next.outcome).toBe('waiting');

    await home.pass(10);
    expect(next.outcome).toBe('TIMEOUT');
  });

  it('a late answer isn’t taken for the answer to the next command', async () => {
    await home.pass(TEN_SECONDS + 10);
    lamp.handleStateResponse({ type: 'success' });
    const next = send('put', 202);
    await home.untilAnswered();

    expect(unanswered.outcome).toBe('TIMEOUT');
    expect(next.outcome).toBe('waiting');
  });

  it('a frozen phone later sends the routines that were waiting, but no scenes', async () => {
    const routine = send('put', 202);
    const scene = send('put', SCENE_SLOT);
    const ONE_MINUTE = 60_000;
    vi.setSystemTime(Date.now() + ONE_MINUTE); // while the phone is frozen, its timers stand still
    lamp.recover();
    await home.pass(TEN_SECONDS + 100);

    expect(unanswered.outcome).toBe('TIMEOUT');
    expect(routine.outcome).toBe('success');
    expect(scene.outcome).toBe('TIMEOUT');
    expect(lamp.takeCommands()).toEqual(['put 201', 'put 202']);
  });

  describe('and then opens a new link,', () => {
    let newLink: TestDevice;
    beforeEach(async () => {
      await home.pass(3000);
      newLink = home.addDevice('lamp');
    });

    it('the next command is sent at once', () => {
      send('put', SCENE_SLOT);
      expect(newLink.takeCommands()).toEqual(['put 0']);
    });

    it('the unanswered command still fails after ten seconds in all', async () => {
      await home.pass(TEN_SECONDS - 3000 - 1);
      expect(unanswered.outcome).toBe('waiting');
      await home.pass(1);
      expect(unanswered.outcome).toBe('TIMEOUT');
    });
  });

  it('the next command waits for the timeout, even if the same link is interrupted', async () => {
    home.connect(lamp, { status: 'offline' });
    home.connect(lamp);
    lamp.recover();
    const next = send('list'); // if this were sent now, its answer could be that of the first command

    await home.pass(TEN_SECONDS - 100);
    expect(unanswered.outcome).toBe('waiting');
    expect(next.outcome).toBe('waiting');

    await home.pass(200);
    expect(unanswered.outcome).toBe('TIMEOUT');
    expect(next.outcome).toBe('success');
  });
});

describe('if a lamp goes out of reach,', () => {
  it('waiting commands fail, and the one that was sent can still succeed', async () => {
    const sent = send('put', 201);
    const waiting = send('list');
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

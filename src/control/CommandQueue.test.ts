import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { sendCommand } from './deviceOperations';
import { openTestHome, type TestDevice, type TestHome } from './testing/openTestHome';

let home: TestHome;
/** A lamp with room for a single routine. */
let lamp: TestDevice;
beforeEach(() => {
  home = openTestHome();
  lamp = home.addDevice('lamp', { slotCount: 1 });
});
afterEach(() => home.close());

/** Sends the lamp a routine command. The outcome in the returned object changes when the command ends. */
function send(action: string, slot?: number): { outcome: unknown } {
  const command: { outcome: unknown } = { outcome: 'waiting' };
  const fields = slot === undefined ? {} : { id: String(slot), scene: '', commands: 's 1;' };
  sendCommand('lamp', 'routine', { action, ...fields })!.then(
    (answer) => {
      command.outcome = answer;
    },
    (error) => {
      command.outcome = error;
    },
  );
  return command;
}

describe('commands for the same device', () => {
  it('are sent one at a time, so that each gets its own answer', async () => {
    const put = send('put', 201);
    const putInFullLamp = send('put', 202);
    const deleteMissing = send('delete', 7);
    const list = send('list');
    expect(lamp.received).toHaveLength(1);

    await home.pass(100);
    expect(put.outcome).toBe(true);
    expect(putInFullLamp.outcome).toBe('No routine slots left');
    expect(deleteMissing.outcome).toBe('No routine with id 7');
    expect(list.outcome).toBe(true);
  });

  it('wait until all steps of a scene, which is in slot 0, have been sent', async () => {
    send('put', 201);
    send('list');
    const playScene = async () => {
      await sendCommand('lamp', 'routine', { action: 'put', id: '0', commands: 's 1;' });
      await sendCommand('lamp', 'routine', { action: 'start', id: '0' });
    };
    void playScene();
    await home.pass(100);

    expect(lamp.takeCommands()).toEqual(['put 201', 'put 0', 'start 0', 'list']);
  });

  it('don’t wait after the number of slots has arrived', async () => {
    const count = send('count');
    const list = send('list');
    await home.pass(100);

    expect(count.outcome).toBe(true);
    expect(list.outcome).toBe(true);
    expect(home.record('lamp').openSlotCount).toBe(6);
  });
});

describe('a device that doesn’t answer', () => {
  beforeEach(() => lamp.ignore());

  it('has ten seconds for each command, from the moment it is sent', async () => {
    const first = send('put', 201);
    const second = send('put', 202);
    await home.pass(9_999);
    expect(first.outcome).toBe('waiting');

    await home.pass(2);
    expect(first.outcome).toBe('TIMEOUT');
    await home.pass(9_998);
    expect(second.outcome).toBe('waiting');

    await home.pass(10);
    expect(second.outcome).toBe('TIMEOUT');
  });

  it('may answer too late, and the next command still waits for its own answer', async () => {
    const late = send('put', 201);
    await home.pass(10_010);
    lamp.handleStateResponse({ type: 'success' });
    const next = send('put', 202);
    await home.pass(10);
    expect(late.outcome).toBe('TIMEOUT');
    expect(next.outcome).toBe('waiting');
  });

  it('gets a waiting routine after the phone was frozen, but no longer a scene', async () => {
    const list = send('list');
    const putRoutine = send('put', 201);
    const putScene = send('put', 0);
    vi.setSystemTime(Date.now() + 60_000);
    lamp.recover();
    await home.pass(10_100);

    expect(list.outcome).toBe('TIMEOUT');
    expect(putRoutine.outcome).toBe(true);
    expect(putScene.outcome).toBe('TIMEOUT');
    expect(lamp.takeCommands()).toEqual(['list', 'put 201']);
  });

  it('gets the next command at once if it connects anew', async () => {
    const unanswered = send('put', 201);
    await home.pass(3000);

    const newLink = home.addDevice('lamp');
    send('put', 0);
    expect(newLink.takeCommands()).toEqual(['put 0']);

    await home.pass(6000);
    expect(unanswered.outcome).toBe('waiting');
    await home.pass(1000);
    expect(unanswered.outcome).toBe('TIMEOUT');
  });

  it('gets the next command only after the timeout if the same link is back, because answers could be mixed up', async () => {
    const unanswered = send('put', 201);
    home.connect(lamp, { status: 'offline' });
    home.connect(lamp);
    lamp.recover();
    const next = send('list');

    await home.pass(9900);
    expect(unanswered.outcome).toBe('waiting');
    expect(next.outcome).toBe('waiting');
    await home.pass(200);
    expect(unanswered.outcome).toBe('TIMEOUT');
    expect(next.outcome).toBe(true);
  });
});

describe('if the device goes out of reach', () => {
  it('waiting commands reject, and the one that was sent can still succeed', async () => {
    const sent = send('put', 201);
    const waiting = send('list');
    home.connect(lamp, { status: 'offline' });
    await home.pass(100);

    expect(sent.outcome).toBe(true);
    expect(waiting.outcome).toBe('TIMEOUT');
  });

  it('new commands are not sent', () => {
    home.connect(lamp, { status: 'offline' });
    expect(sendCommand('lamp', 'routine', { action: 'list' })).toBeUndefined();
    expect(lamp.received).toEqual([]);
  });
});

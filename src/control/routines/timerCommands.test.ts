import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { ProductIds } from '#/core/productIds';
import type { Timer } from '#/devices/schedules/timersSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { createTeaTimer } from '../testing/schedules';
import { timerCommands } from './timerCommands';

// The tea timer dims its lamps after five minutes. The lamps count down themselves. They store the timer in slot 5.

// The commands that lamps carry out.
const SWITCH_ON = 's 1';
const DIM_TO_HALF = 'gbr 127 500'; // to 127 of 255, in 500 ms
const WAIT_500_MS = 'p 500';

let home: TestHome;
let lamp: TestDevice;
beforeEach(() => {
  home = openTestHome();
  lamp = home.addDevice('lamp');
});
afterEach(() => home.close());

/** Starts a timer, and waits for the answers of its lamps. Returns the lamps that have stored it. */
async function start(timer: Timer, milliseconds = 50): Promise<string[]> {
  const result = timerCommands.addTimerToDevice(timer);
  result.catch(() => {}); // The caller handles errors later.
  await home.pass(milliseconds);
  return result;
}

describe('a new timer', () => {
  it('is stored on its lamp', async () => {
    await start(createTeaTimer(['lamp']));

    const COUNT_DOWN_300_SECONDS = 'R 300';
    const commands = `${COUNT_DOWN_300_SECONDS};${SWITCH_ON};${DIM_TO_HALF};${WAIT_500_MS};`;
    expect(lamp.received).toEqual([{ type: 'routine', action: 'put', id: '5', scene: '', commands }]);
  });

  it('switches its lamp on and dims it after 300 seconds', async () => {
    await start(createTeaTimer(['lamp']));

    letLampCountDown({ seconds: 299 });
    expect(lamp.executed).toEqual([]);

    letLampCountDown({ seconds: 1 });
    expect(lamp.executed).toEqual([SWITCH_ON, DIM_TO_HALF]);
  });

  it('names the scene that it starts', async () => {
    const timer = createTeaTimer(['lamp']);
    timer.tasks[0]!.lampTask = { power: true, brightness: 0, sceneId: 100 };

    await start(timer);

    expect(lamp.received).toMatchObject([{ scene: '100' }]);
  });

  it('is not sent to a lamp out of reach', async () => {
    const away = home.addDevice('away');
    home.connect(away, { status: 'unreachable' });

    expect(await start(createTeaTimer(['lamp', 'away']))).toEqual(['lamp']);
    expect(away.received).toEqual([]);
  });

  it('is not sent to an air purifier, because its task is for lamps', async () => {
    const purifier = home.addDevice('purifier', { productId: ProductIds.AIR_PUVRA });

    expect(await start(createTeaTimer(['lamp', 'purifier']))).toEqual(['lamp']);
    expect(purifier.received).toEqual([]);
  });
});

describe('a timer that can’t be started is deleted again', () => {
  const LONGER_THAN_THE_TIMEOUT = 10_050;

  it('if another of its lamps has no free slot', async () => {
    home.addDevice('full', { slotCount: 0 });

    await expect(start(createTeaTimer(['lamp', 'full']))).rejects.toBe('No routine slots left');

    expect(lamp.takeCommands()).toEqual(['put 5', 'delete 5']);
    expect(lamp.stored).toEqual({});
  });

  it('if the answer of its lamp was lost', async () => {
    lamp.loseAnswers();

    await expect(start(createTeaTimer(['lamp']), LONGER_THAN_THE_TIMEOUT)).rejects.toBe('TIMEOUT');

    expect(lamp.takeCommands()).toEqual(['put 5', 'delete 5']);
    expect(lamp.stored).toEqual({});
  });

  it('if two of its lamps fail, and the first error is reported', async () => {
    home.addDevice('full', { slotCount: 0 });
    lamp.loseAnswers();

    const result = start(createTeaTimer(['full', 'lamp']), LONGER_THAN_THE_TIMEOUT);
    await expect(result).rejects.toBe('No routine slots left');

    expect(lamp.stored).toEqual({});
  });
});

function letLampCountDown({ seconds }: { seconds: number }): void {
  home.clock.advance(1000 * seconds);
}

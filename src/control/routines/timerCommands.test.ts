import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { ProductIds } from '#/core/productIds';
import type { Timer } from '#/devices/schedules/timersSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { createTeaTimer } from '../testing/schedules';
import { timerCommands } from './timerCommands';

// The tea timer dims its lamps after five minutes. The lamps count down themselves. They store the timer in slot 5.

let home: TestHome;
let lamp: TestDevice;
beforeEach(() => {
  home = openTestHome();
  lamp = home.addDevice('lamp');
});
afterEach(() => home.close());

describe('a new timer', () => {
  it('is stored on its lamp', async () => {
    await start(createTeaTimer(['lamp']));

    const commands = [
      'R 300;', // After 300 seconds,
      's 1;', // switch on,
      'gbr 127 500;', // dim to 127 of 255 within 500 ms,
      'p 500;', // and wait 500 ms for that.
    ].join('');
    expect(lamp.received).toEqual([{ type: 'routine', action: 'put', id: '5', scene: '', commands }]);
  });

  it('switches its lamp on and dims it after 300 seconds', async () => {
    await start(createTeaTimer(['lamp']));

    letLampCountDown({ seconds: 299 });
    expect(lamp.executed).toEqual([]);

    letLampCountDown({ seconds: 1 });
    const switchOn = 's 1';
    const dimToHalf = 'gbr 127 500';
    expect(lamp.executed).toEqual([switchOn, dimToHalf]); // The wait at the end changes nothing on the lamp.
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

    expect(await start(createTeaTimer(['lamp', 'away']))).toEqual({ startedOn: ['lamp'] });
    expect(away.received).toEqual([]);
  });

  it('is not sent to an air purifier, because its task is for lamps', async () => {
    const purifier = home.addDevice('purifier', { productId: ProductIds.AIR_PUVRA });

    expect(await start(createTeaTimer(['lamp', 'purifier']))).toEqual({ startedOn: ['lamp'] });
    expect(purifier.received).toEqual([]);
  });
});

describe('a timer that can’t be started is deleted again', () => {
  it('if another of its lamps has no free slot', async () => {
    home.addDevice('full', { slotCount: 0 });

    expect(await start(createTeaTimer(['lamp', 'full']))).toEqual({ error: 'No routine slots left' });

    expect(lamp.takeCommands()).toEqual(['put 5', 'delete 5']);
    expect(lamp.stored).toEqual({});
  });

  it('if the answer of its lamp was lost', async () => {
    lamp.loseAnswers();

    expect(await start(createTeaTimer(['lamp']))).toEqual({ error: 'TIMEOUT' });

    expect(lamp.takeCommands()).toEqual(['put 5', 'delete 5']);
    expect(lamp.stored).toEqual({});
  });

  it('if two of its lamps fail, and the first error is reported', async () => {
    home.addDevice('full', { slotCount: 0 });
    lamp.loseAnswers();

    expect(await start(createTeaTimer(['full', 'lamp']))).toEqual({ error: 'No routine slots left' });

    expect(lamp.stored).toEqual({});
  });
});

/** Starts a timer. Returns the lamps that have started it, or the error. */
async function start(timer: Timer): Promise<{ startedOn: string[] } | { error: unknown } | undefined> {
  let result: { startedOn: string[] } | { error: unknown } | undefined;
  void timerCommands.addTimerToDevice(timer).then(
    (startedOn) => {
      result = { startedOn };
    },
    (error) => {
      result = { error };
    },
  );
  await home.untilAnswered();
  if (!result) await home.pass(10_000); // The app waits that long for a lost answer.
  return result;
}

function letLampCountDown({ seconds }: { seconds: number }): void {
  home.clock.advance(1000 * seconds);
}

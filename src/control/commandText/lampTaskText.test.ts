import { describe, expect, it } from 'vitest';
import type { LampTask } from '#/devices/schedules/scheduleTask';
import { DIM_TO_HALF, repeatFromCommand, SWITCH_OFF, SWITCH_ON } from '#/devices/testing/deviceCommands';
import { newerLampText, olderLampText } from './taskText';

// The task of a routine or timer is sent to its lamp as a text with several commands. For example, "s 1;" switches the
// lamp on, and "gbr 127 500;p 500;" dims it to half and waits until that is done.

/** What exactly the scene does doesn't matter here. */
const scene = { id: 105, label: '', colors: [], commands: '5ch 1 2 3 4 5 6 7;p 8;' };

const convertForOlderBoard = (lampTask: LampTask) => olderLampText({ lampTask }, [scene]);
const convertForNewerBoard = (lampTask: LampTask) => newerLampText({ lampTask }, [scene]);

describe('a lamp', () => {
  it('is switched on and dimmed', () => {
    const task = { power: true, brightness: 50, sceneId: 0 };
    expect(convertForOlderBoard(task)).toBe(SWITCH_ON + DIM_TO_HALF);
  });

  it('is switched off', () => {
    const task = { power: false, brightness: 0, sceneId: 0 };
    expect(convertForNewerBoard(task)).toBe(SWITCH_OFF);
  });

  it('does nothing without a task', () => {
    expect(olderLampText({}, [scene])).toBe('');
  });
});

// Lamps repeat a scene for ever: their last command jumps back to an earlier one, by its number. Command 0 is the time
// of the routine or timer, which is added later, and command 1 is SWITCH_ON.
describe('a lamp that plays a scene', () => {
  const playScene = { power: true, brightness: 50, sceneId: scene.id };

  it('keeps the scene’s own brightness if its board is older', () => {
    const REPEAT_SCENE = repeatFromCommand(2);
    expect(convertForOlderBoard(playScene)).toBe(SWITCH_ON + scene.commands + REPEAT_SCENE);
  });

  it('is dimmed first if its board is newer', () => {
    // DIM_TO_HALF consists of the commands 2 and 3. The second one is a short pause, whose repetition does no harm.
    const REPEAT_PAUSE_AND_SCENE = repeatFromCommand(3);
    expect(convertForNewerBoard(playScene)).toBe(
      SWITCH_ON + DIM_TO_HALF + scene.commands + REPEAT_PAUSE_AND_SCENE,
    );
  });

  it('is only switched on if the scene doesn’t exist', () => {
    const playMissingScene = { power: true, brightness: 0, sceneId: 199 };
    const REPEAT_SWITCH_ON = repeatFromCommand(1); // changes nothing, because the lamp is already on
    expect(convertForOlderBoard(playMissingScene)).toBe(SWITCH_ON + REPEAT_SWITCH_ON);
  });
});

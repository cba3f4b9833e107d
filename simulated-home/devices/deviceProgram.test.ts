/*
 * Checks that a device program fills gaps in its stored memory from the product's initial state,
 * while stored values win over the defaults.
 */
import { expect, it } from 'vitest';
import { HomeClock } from '../clock.ts';
import { createHousehold } from '../household.ts';
import { createMemory, type DeviceMemory } from './deviceMemory.ts';
import { DeviceProgram } from './deviceProgram.ts';

const clock = new HomeClock();
const [lamp] = createHousehold('127.0.20').devices;

it('a lamp whose stored state lacks a field, because it is from an older version, gets the default', () => {
  const memory = createMemory(lamp!);
  // The key has to be absent: the program spreads the stored state over the defaults, so a key
  // holding undefined would replace the default.
  const { fade: _, ...stateWithoutFade } = memory.state;

  const program = startLamp({ ...memory, state: { ...stateWithoutFade, status: 'on' } });

  // The merge happens in the constructor, so no message is needed first.
  expect(program.memory.state).toMatchObject({ status: 'on', fade: { in: 0, out: 0 } });
  program.close();
  clock.stop();
});

function startLamp(memory: DeviceMemory): DeviceProgram {
  const ignore = () => {};
  return new DeviceProgram({
    record: lamp!,
    clock,
    memory,
    log: ignore,
    onMemoryChange: ignore,
    onChange: ignore,
  });
}

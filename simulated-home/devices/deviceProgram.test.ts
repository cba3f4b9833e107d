import { expect, test } from 'vitest';
import { HomeClock } from '../clock.ts';
import { createHousehold } from '../household.ts';
import { createMemory } from './deviceMemory.ts';
import { DeviceProgram } from './deviceProgram.ts';

test('a device with an older stored state also reports newer fields', () => {
  const record = createHousehold('127.0.20').devices[0]!;
  const { fade: _, ...state } = createMemory(record).state;
  const clock = new HomeClock();
  const memory = { ...createMemory(record), state: { ...state, status: 'on' } };
  const ignore = () => {};
  const program = new DeviceProgram({
    record,
    clock,
    memory,
    log: ignore,
    onMemoryChange: ignore,
    onChange: ignore,
  });
  expect(program.memory.state).toMatchObject({ status: 'on', fade: { in: 0, out: 0 } });
  program.close();
  clock.stop();
});

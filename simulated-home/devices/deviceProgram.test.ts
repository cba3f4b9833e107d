import { expect, test } from 'vitest';
import { HomeClock } from '../clock.ts';
import { createHousehold } from '../household.ts';
import { createMemory } from './deviceMemory.ts';
import { DeviceProgram } from './deviceProgram.ts';

test('what a device no longer knows, or never could have been, is as when it was new', () => {
  const record = createHousehold('127.0.20').devices[0]!;
  const { fade: _, ...state } = createMemory(record).state;
  const clock = new HomeClock();
  const memory = { ...createMemory(record), state: { ...state, status: 'on', brightness: null } };
  const ignore = () => {};
  const program = new DeviceProgram({
    record,
    clock,
    memory,
    log: ignore,
    onRemember: ignore,
    onChange: ignore,
  });
  expect(program.memory.state).toMatchObject({
    status: 'on',
    brightness: { percentage: 50 },
    fade: { in: 0, out: 0 },
  });
  program.close();
  clock.stop();
});

import { expect, it } from 'vitest';
import { HomeClock } from '../clock.ts';
import { createHousehold } from '../household.ts';
import { createMemory } from './deviceMemory.ts';
import { DeviceProgram } from './deviceProgram.ts';

it('a lamp whose state was stored without a newer field has the default for that field', () => {
  const record = createHousehold('127.0.20').devices[0]!;
  const memory = createMemory(record);
  const { fade: _, ...stateWithoutFade } = memory.state;
  const clock = new HomeClock();
  const ignore = () => {};

  const program = new DeviceProgram({
    record,
    clock,
    memory: { ...memory, state: { ...stateWithoutFade, status: 'on' } },
    log: ignore,
    onMemoryChange: ignore,
    onChange: ignore,
  });

  expect(program.memory.state).toMatchObject({ status: 'on', fade: { in: 0, out: 0 } });
  program.close();
  clock.stop();
});

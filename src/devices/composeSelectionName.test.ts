import { expect, it } from 'vitest';
import { composeSelectionName } from './composeSelectionName';
import { createWhiteLamp } from './testing/deviceRecords';

const ceilingLamp = createWhiteLamp('ceiling', { name: 'Ceiling lamp' });
const stoveLamp = createWhiteLamp('stove', { name: 'Stove lamp' });
const hallLamp = createWhiteLamp('hall', { name: 'Hall lamp' });
const kitchen = { name: 'Kitchen', devices: [ceilingLamp, stoveLamp] };
const ceilings = { name: 'Ceilings', devices: [ceilingLamp] };

it('names rooms and groups in place of their devices', () => {
  const name = composeSelectionName([ceilingLamp, stoveLamp, hallLamp], [kitchen], [ceilings]);

  expect(name).toBe('Kitchen, Ceilings, Hall lamp');
});

it('asks for a selection if there is none', () => {
  expect(composeSelectionName([], [], [])).toBe('please select');
});

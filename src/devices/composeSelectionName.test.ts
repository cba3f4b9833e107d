import { describe, expect, it } from 'vitest';
import { composeSelectionName } from './composeSelectionName';
import { createWhiteLamp } from './testing/records';

describe('the text for a selection', () => {
  it('names rooms and groups, and only those devices that are in none of them', () => {
    const ceilingLamp = createWhiteLamp('ceiling', { name: 'Ceiling lamp' });
    const stoveLamp = createWhiteLamp('stove', { name: 'Stove lamp' });
    const hallLamp = createWhiteLamp('hall', { name: 'Hall lamp' });

    const devices = [ceilingLamp, stoveLamp, hallLamp];
    const rooms = [{ name: 'Kitchen', devices: [ceilingLamp, stoveLamp] }];
    const groups = [{ name: 'Ceilings', devices: [ceilingLamp] }];

    expect(composeSelectionName(devices, rooms, groups)).toBe('Kitchen, Ceilings, Hall lamp');
  });

  it('names the devices if no room or group is selected', () => {
    const hallLamp = createWhiteLamp('hall', { name: 'Hall lamp' });

    expect(composeSelectionName([hallLamp], [], [])).toBe('Hall lamp');
  });

  it('asks for one while nothing is selected', () => {
    expect(composeSelectionName([], [], [])).toBe('please select');
  });
});

/*
 * Checks the command that a shortcut sends to a single colour lamp for different choices in the
 * editor. One helper fills in the defaults, builds the shortcut with one colour and one white
 * preset, and returns its `userInfo` for comparison.
 */
import { describe, expect, it } from 'vitest';
import { createColourLamp } from '#/devices/testing/deviceRecords';
import { buildShortcut, type Presets, type ShortcutDraft } from './buildShortcut';

const orange = { id: 1, color: '#FF8000' };
const warmWhite = { id: 2, kelvin: 2700 };
/**
 * The cast allows presets with just an id and a colour or kelvin value, which is what the lookup
 * reads.
 */
const presets = { colors: [orange], temperatures: [warmWhite] } as unknown as Presets;

/** Returns the command that a shortcut with these choices sends to the lamp. */
function getCommand(choices: Partial<ShortcutDraft['lamp']>) {
  const entities = { selectedDevices: [createColourLamp('lamp')], selectedDeviceGroups: [] };
  // A brightness of 50 is present from the start but inactive, so it must not show up unless a
  // case activates it.
  const lamp = { power: true, brightness: 50, brightnessActive: false, ...choices };
  return buildShortcut({ entities, lamp } as unknown as ShortcutDraft, presets, 'Title')?.userInfo;
}

describe('a shortcut for a lamp', () => {
  const toLamp = { id: 'lamp', entityType: 'device' };

  it('switches the lamp on if nothing else is chosen', () => {
    expect(getCommand({ power: true })).toEqual({ ...toLamp, msgKey: 'status', value: 'on' });
  });

  it('only switches the lamp off, even if a brightness is chosen', () => {
    // The brightness is active on purpose: switching off has to drop it instead of sending it as
    // `option`.
    const command = getCommand({ power: false, brightnessActive: true, brightness: 50 });
    expect(command).toEqual({ ...toLamp, msgKey: 'status', value: 'off' });
  });

  it('sets a colour with its brightness', () => {
    const command = getCommand({ colorId: orange.id, brightnessActive: true, brightness: 50 });
    // The hexadecimal pairs FF, 80 and 00 become 255, 128 and 0.
    const value = { red: 255, green: 128, blue: 0 };
    expect(command).toEqual({ ...toLamp, msgKey: 'color', value, option: 50 });
  });

  it('sets only the white if no brightness is chosen', () => {
    const command = getCommand({ temperatureId: warmWhite.id, brightnessActive: false });
    expect(command).toEqual({ ...toLamp, msgKey: 'temperature', value: 2700 });
  });
});

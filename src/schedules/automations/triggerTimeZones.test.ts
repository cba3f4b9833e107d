import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { AutomationTrigger } from '#/devices/schedules/automation';
import { findTimeZoneAfterChange, setUpLampInBerlin } from './testing/triggerTimeZones';

// Triggers start automations. Each has a time zone. In these tests, a user from Berlin edits triggers in Bogotá.

const [MONDAY, TUESDAY] = [1, 2] as const;
const tokyo = { latitude: 35.7, longitude: 139.7 };
const bogota = { latitude: 4.7, longitude: -74.1 };

beforeEach(() => {
  setUpLampInBerlin();
  const timeZoneOfPhone = 'America/Bogota';
  vi.stubEnv('TZ', timeZoneOfPhone);
});
afterEach(() => vi.unstubAllEnvs());

describe('a trigger for 6:00 in Tokyo', () => {
  const trigger = atSix({ timeZone: 'Asia/Tokyo' });

  it('keeps its time zone if the user only changes its days', () => {
    expect(findTimeZoneAfterChange(trigger, { timerDays: [TUESDAY] })).toBe('Asia/Tokyo');
  });

  it('gets the time zone of the user’s home if its time changes', () => {
    const atEight = { clocks: [{ hour: 8, minute: 0 }] };
    expect(findTimeZoneAfterChange(trigger, atEight)).toBe('Europe/Berlin');
  });
});

it('a trigger in Vienna keeps its time zone if its time changes, because clocks there show the same as in Berlin', () => {
  const trigger = atSix({ timeZone: 'Europe/Vienna' });
  const atEight = { clocks: [{ hour: 8, minute: 0 }] };
  expect(findTimeZoneAfterChange(trigger, atEight)).toBe('Europe/Vienna');
});

describe('a trigger for sunrise in Tokyo', () => {
  const sunRise = { offset: '+5', dayOfWeek: [MONDAY] };
  const trigger = { name: 'Sunrise', sun: { ...tokyo, timeZone: 'Asia/Tokyo', sunRise } };

  it('keeps its time zone if the user renames it', () => {
    expect(findTimeZoneAfterChange(trigger, { name: 'Dawn' })).toBe('Asia/Tokyo');
  });

  it('gets the time zone of the user’s home if a time replaces the sunrise', () => {
    expect(findTimeZoneAfterChange(trigger, { type: 'timer' })).toBe('Europe/Berlin');
  });
});

describe('a new trigger', () => {
  const newTrigger = undefined;

  it('for a time is in the time zone of the user’s home', () => {
    expect(findTimeZoneAfterChange(newTrigger, { type: 'timer' })).toBe('Europe/Berlin');
  });

  it('for sunset is in the phone’s time zone, because it is for the phone’s position', () => {
    const sunsetHere = { type: 'sun', event: 'sunSet', ...bogota } as const;
    expect(findTimeZoneAfterChange(newTrigger, sunsetHere)).toBe('America/Bogota');
  });

  it('for sunset is in the time zone of the user’s home if the phone’s position is unknown', () => {
    const sunset = { type: 'sun', event: 'sunSet' } as const;
    expect(findTimeZoneAfterChange(newTrigger, sunset)).toBe('Europe/Berlin');
  });
});

/** Returns a trigger for 6:00 on Mondays. */
function atSix({ timeZone }: { timeZone: string }): AutomationTrigger {
  return { name: 'Six', timer: { hour: '6', minute: '0', second: '00', dayOfWeek: [MONDAY], timeZone } };
}

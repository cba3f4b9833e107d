import { describe, expect, it } from 'vitest';
import type { AutomationTrigger } from '#/devices/schedules/automation';
import { buildCriteria, findTimeZone, readCriterion } from './criteria';
import { triggerFormat } from './timeFormats';

// A trigger starts an automation at a time of day (`timer`), at sunrise or sunset (`sun`), or when devices change
// (`device`). Users create and change triggers in a form.

const [MONDAY, SATURDAY, SUNDAY] = [1, 6, 7] as const;
const munich = { latitude: 48.1, longitude: 11.5, timeZone: 'Europe/Berlin' };

describe('the form of a new trigger', () => {
  const newTrigger = undefined;

  it('is set to northern Germany, where most users live', () => {
    expect(openForm(newTrigger)).toMatchObject({ latitude: 53, longitude: 10 });
  });

  it('is set to 5 minutes before or after sunrise or sunset', () => {
    expect(openForm(newTrigger)).toMatchObject({ delay: 5 });
  });
});

it('a trigger for sunset keeps its position, time and days if the user renames it', () => {
  const ninetyMinutesBefore = { offset: '-90', dayOfWeek: [SUNDAY, SATURDAY] };
  const dusk = { name: 'Dusk', sun: { ...munich, sunSet: ninetyMinutesBefore } };

  expect(renameInForm(dusk, 'Evening')).toEqual([{ ...dusk, name: 'Evening' }]);
});

describe('the form of a trigger that another app has saved', () => {
  it('is set to 5 minutes after sunset if the trigger has no `offset`', () => {
    const atSunset = { name: '', sun: { ...munich, sunSet: { dayOfWeek: [MONDAY] } } };
    expect(openForm(atSunset)).toMatchObject({ delay: 5, shift: 'after' });
  });

  it('has no days if the trigger has none', () => {
    const atSix = { name: '', timer: { hour: '6', minute: '0', second: '00', timeZone: 'Europe/Berlin' } };
    expect(openForm(atSix)).toMatchObject({ type: 'timer', timerDays: [] });
  });

  it.each([
    ['`service` is missing', { entityInfo: [] }],
    ['`state` is null', { entityInfo: [], service: { deviceType: 'lamp', state: null } }],
  ])('opens even if the trigger doesn’t say how its devices must change: %s', (_, device) => {
    expect(openForm({ name: '', device })).toMatchObject({ type: 'device' });
  });
});

/** Returns the values that the form of a trigger shows first. */
function openForm(trigger: AutomationTrigger | undefined) {
  return readCriterion(trigger, triggerFormat);
}

/** Changes only the name in the form of a trigger, and returns the triggers that are saved. */
function renameInForm(trigger: AutomationTrigger, name: string) {
  const form = { ...openForm(trigger), name };
  return buildCriteria(form, [], findTimeZone(trigger, form, triggerFormat), triggerFormat);
}

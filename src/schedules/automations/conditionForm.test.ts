import { describe, expect, it } from 'vitest';
import { buildCriteria, type CriterionValues, isComplete, readCriterion } from './criteria';
import { conditionFormat } from './timeFormats';

// A condition limits when an automation may run, such as only at night. Users create conditions in a form.

const [SATURDAY, SUNDAY] = [6, 7] as const;

describe('the form of a new condition for a time', () => {
  const form = openNewForm({ type: 'timer' });

  it('is incomplete without days, even if the user has also chosen devices', () => {
    expect(isComplete(form, { hasDevices: true })).toBe(false);
  });

  it('is complete with days, even if the user has chosen no devices', () => {
    const withDays = { ...form, timerDays: [SATURDAY] };
    expect(isComplete(withDays, { hasDevices: false })).toBe(true);
  });

  it('is set to the night, from 21:00 to 6:00', () => {
    const atWeekends = { ...form, timerDays: [SATURDAY, SUNDAY] };

    expect(save(atWeekends, { timeZone: 'Europe/Berlin' })).toEqual([
      {
        name: '',
        timer: {
          after: { hour: '21', minute: '0', second: '00' },
          before: { hour: '6', minute: '0', second: '00' },
          dayOfWeek: [SATURDAY, SUNDAY],
          timeZone: 'Europe/Berlin',
        },
      },
    ]);
  });
});

function openNewForm({ type }: Pick<CriterionValues, 'type'>): CriterionValues {
  return { ...readCriterion(undefined, conditionFormat), type };
}

/** Returns the conditions that are stored for a form without devices. */
function save(form: CriterionValues, { timeZone }: { timeZone: string }) {
  return buildCriteria(form, [], timeZone, conditionFormat);
}

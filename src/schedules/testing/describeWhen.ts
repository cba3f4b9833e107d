import { expect } from 'vitest';
import type { AutomationCondition, AutomationTrigger } from '#/devices/schedules/automation';
import { i18n } from '#/i18n/i18n';
import { type DescriptionData, describeCondition, describeTrigger } from '../automations/describeParts';

const createData = (language: 'en' | 'de'): DescriptionData => ({
  colors: [],
  temperatures: [],
  effects: [],
  localText: (label) => label[language],
  t: i18n.getFixedT(language),
});

/** Splits a text such as "06:00, Weekend". The comma is there even without days. */
function split(text: string) {
  const parts = text.split(', ');
  expect(parts, text).toHaveLength(2);
  const [time, days] = parts;
  return { time, days };
}

/** Returns the text of a trigger that depends on a time, sunrise or sunset. */
export function describeTriggerTime(trigger: AutomationTrigger, language: 'en' | 'de' = 'en') {
  const text = describeTrigger(trigger, createData(language));
  if (!trigger.sun) return split(text);
  expect(text[0]).toBe(' '); // the app shows these texts with a space at the beginning
  return split(text.slice(1));
}

/** Returns the text of a condition that depends on a time, sunrise or sunset. */
export const describeConditionTime = (condition: AutomationCondition, language: 'en' | 'de' = 'en') =>
  split(describeCondition(condition, createData(language)));

/** Returns the text of a trigger that depends on devices. */
export const describeTriggerDevices = (device: AutomationTrigger['device']) =>
  describeTrigger({ name: '', device } as AutomationTrigger, createData('en'));

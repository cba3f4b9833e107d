import { expect, test } from 'vitest';
import { preDefinedScenarioNames } from '#/devices/effects/airPuvraScenarios';
import { i18n } from '#/i18n/i18n';
import { getScenarioName } from './getScenarioName';

test('built-in scenarios have translated names, others keep their own', () => {
  expect(['home_way', 'Movie night'].map((label) => getScenarioName(label, i18n.t))).toEqual([
    'Way home',
    'Movie night',
  ]);
  for (const label of preDefinedScenarioNames) expect(getScenarioName(label, i18n.t)).not.toContain('scene');
});

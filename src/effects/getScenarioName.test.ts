import { expect, it } from 'vitest';
import { preDefinedScenarioNames } from '#/devices/effects/airPuvraScenarios';
import { i18n } from '#/i18n/i18n';
import { getScenarioName } from './getScenarioName';

it('translates the names of built-in scenarios', () => {
  expect(getScenarioName('home_way', i18n.t)).toBe('Way home');
});

it('has a text for every built-in scenario', () => {
  // A missing text would be shown as its key, which contains "scene".
  for (const label of preDefinedScenarioNames) expect(getScenarioName(label, i18n.t)).not.toContain('scene');
});

it('keeps the names of the user’s own scenarios', () => {
  expect(getScenarioName('Movie night', i18n.t)).toBe('Movie night');
});

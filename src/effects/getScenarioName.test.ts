/*
 * Checks that `getScenarioName` translates the labels of built-in scenes and returns other labels
 * unchanged.
 */
import { describe, expect, it } from 'vitest';
import { preDefinedScenarioNames } from '#/devices/effects/airPuvraScenarios';
import { i18n } from '#/i18n/i18n';
import { getScenarioName } from './getScenarioName';

describe('the name of an air purifier’s scene', () => {
  it('is translated if the scene is built in', () => {
    expect(getScenarioName('home_way', i18n.t)).toBe('Way home');
  });

  it('exists for every built-in scene', () => {
    // Collects the labels themselves, so that a failure names the scenes whose translation is
    // empty.
    const withoutName = preDefinedScenarioNames.filter((label) => getScenarioName(label, i18n.t) === '');
    expect(withoutName).toEqual([]);
  });

  it('stays as it is if the user has chosen it', () => {
    expect(getScenarioName('Movie night', i18n.t)).toBe('Movie night');
  });
});

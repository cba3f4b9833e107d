/*
 * Translates the labels of built-in scenes and returns other labels unchanged.
 */
import { preDefinedScenarioNames } from '#/devices/effects/airPuvraScenarios';

export const getScenarioName = (label: string, t: (key: string) => string): string =>
  preDefinedScenarioNames.includes(label) ? t(`air_puvra:scene:${label}`) : label;

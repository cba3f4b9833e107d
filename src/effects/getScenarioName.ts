import { preDefinedScenarioNames } from '#/devices/effects/airPuvraScenarios';

/** Returns the name of an air purifier's scenario. The names of built-in scenarios are translated. */
export const getScenarioName = (label: string, t: (key: string) => string): string =>
  preDefinedScenarioNames.includes(label) ? t(`air_puvra:scene:${label}`) : label;

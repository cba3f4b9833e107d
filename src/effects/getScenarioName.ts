import { preDefinedScenarioNames } from '#/devices/effects/airPuvraScenarios';

/** How an air purifier's scenario is called: those that came with the app have a name in every language. */
export const getScenarioName = (label: string, t: (key: string) => string): string =>
  preDefinedScenarioNames.includes(label) ? t(`air_puvra:scene:${label}`) : label;

import { expect, it } from 'vitest';
import { getAirQuality } from './airQualityLevels';

// Level 0 stands for clean air, and also for a purifier that hasn't measured anything yet.
it.each([
  { mean: undefined, level: 0 },
  { mean: 0, level: 0 },
  { mean: 35, level: 0 },
  { mean: 36, level: 1 },
  { mean: 75, level: 1 },
  { mean: 76, level: 2 },
  { mean: 115, level: 2 },
  { mean: 116, level: 3 },
])('purifiers that measure a mean of $mean µg/m³ have the air quality level $level', ({ mean, level }) => {
  expect(getAirQuality(mean)).toBe(level);
});

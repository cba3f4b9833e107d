import { expect, it } from 'vitest';
import { i18n } from '#/i18n/i18n';
import { describeDays } from './describeDays';

const [MO, TU, WE, TH, FR, SA, SU] = [1, 2, 3, 4, 5, 6, 7] as const;

it.each([
  ['Weekend', [SU, SA]],
  ['Weekdays', [FR, MO, TU, WE, TH]],
  ['Every day', [MO, TU, WE, TH, FR, SA, SU]],
  ['Mo, We', [WE, MO]],
])('the text for some days can be "%s"', (text, days) => {
  expect(describeDays(days, i18n.t)).toBe(text);
});

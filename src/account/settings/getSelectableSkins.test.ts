import { expect, it } from 'vitest';
import type { AppTheme } from '#/core/themes/themes';
import { getSelectableSkins } from './getSelectableSkins';

const theme = (id: string, isAvailable = true) => ({ id, isAvailable }) as AppTheme;
const themes = [theme('1'), theme('2'), theme('3', false), theme('4')];
const [lamp, shield] = [{ productId: '@tovra/lamp' }, { productId: '@pmr/shield' }];

it.each([
  ['a customer of the maker', false, '1', [lamp], '12'],
  ['a user without devices', false, '1', [], '12'],
  ['a customer of both', true, '1', [shield, lamp], '124'],
  ['a customer of the partner', true, '1', [shield], '4'],
  ['a user of the partner skin with a lamp', false, '4', [lamp], '124'],
  ['a user of the partner skin without devices', false, '4', [], '4'],
])('offers %s the right skins', (_, isPartnerUser, themeId, devices, ids) => {
  const offered = getSelectableSkins(themes, { isPartnerUser, themeId, devices });
  expect(offered.map(({ id }) => id).join('')).toBe(ids);
});

it('offers the partner skin even while it is unavailable, and always at least one skin', () => {
  const partner = { isPartnerUser: true, themeId: '4', devices: [] };
  expect(getSelectableSkins([theme('1'), theme('4', false)], partner)).toEqual([theme('4', false)]);
  expect(getSelectableSkins([theme('1')], partner)).toEqual([theme('1')]);
});

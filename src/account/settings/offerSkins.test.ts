import { expect, it } from 'vitest';
import type { AppTheme } from '#/core/themes/themes';
import { offerSkins } from './offerSkins';

const theme = (id: string, isAvailable = true) => ({ id, isAvailable }) as AppTheme;
const themes = [theme('1'), theme('2'), theme('3', false), theme('4')];
const [lamp, shield] = [{ productId: '@tovra/lamp' }, { productId: '@pmr/shield' }];

it.each([
  ['a customer of the maker', false, '1', [lamp], '12'],
  ['somebody without devices', false, '1', [], '12'],
  ['a customer of both', true, '1', [shield, lamp], '124'],
  ['a customer of the partner', true, '1', [shield], '4'],
  ['a wearer of the skin with a lamp', false, '4', [lamp], '124'],
  ['a wearer of the skin without one', false, '4', [], '4'],
])('offers %s the right skins', (_, isPartnerUser, themeId, devices, ids) => {
  const offered = offerSkins(themes, { isPartnerUser, themeId, devices });
  expect(offered.map(({ id }) => id).join('')).toBe(ids);
});

it('knows the partner skin also while it is unavailable, and never offers nothing', () => {
  const partner = { isPartnerUser: true, themeId: '4', devices: [] };
  expect(offerSkins([theme('1'), theme('4', false)], partner)).toEqual([theme('4', false)]);
  expect(offerSkins([theme('1')], partner)).toEqual([theme('1')]);
});

import { describe, expect, it } from 'vitest';
import type { AppTheme } from '#/core/themes/themes';
import { getSelectableSkins } from './getSelectableSkins';

const createSkin = (id: string, isAvailable = true) => ({ id, isAvailable }) as AppTheme;

const light = createSkin('light');
const dark = createSkin('dark');
const partnerSkin = createSkin('4'); // the app knows it by this id
const skins = [light, dark, createSkin('unavailable', false), partnerSkin];

const ownLamp = { productId: '@tovra/lamp' };
const partnerShield = { productId: '@pmr/shield' };

describe('an ordinary user can select the ordinary skins', () => {
  const user = { isPartnerUser: false, themeId: 'light' };

  it('without devices', () => {
    expect(getSelectableSkins(skins, { ...user, devices: [] })).toEqual([light, dark]);
  });

  it('with a lamp', () => {
    expect(getSelectableSkins(skins, { ...user, devices: [ownLamp] })).toEqual([light, dark]);
  });
});

// A partner sells its own devices for this app, and has its own skin.
describe.each([
  ['a customer of the partner', { isPartnerUser: true, themeId: 'light' }],
  ['a user of the partner’s skin', { isPartnerUser: false, themeId: partnerSkin.id }],
])('%s can select', (_, user) => {
  it('only the partner’s skin', () => {
    expect(getSelectableSkins(skins, { ...user, devices: [partnerShield] })).toEqual([partnerSkin]);
  });

  it('all skins if they also have a lamp of this app’s maker', () => {
    const devices = [partnerShield, ownLamp];
    expect(getSelectableSkins(skins, { ...user, devices })).toEqual([light, dark, partnerSkin]);
  });

  it('the partner’s skin even while it is unavailable', () => {
    const unavailable = createSkin(partnerSkin.id, false);
    expect(getSelectableSkins([light, unavailable], { ...user, devices: [] })).toEqual([unavailable]);
  });

  it('the ordinary skins if there is no partner’s skin', () => {
    expect(getSelectableSkins([light], { ...user, devices: [] })).toEqual([light]);
  });
});

import { describe, expect, it } from 'vitest';
import type { AppTheme } from '#/core/themes/themes';
import { getSelectableSkins } from './getSelectableSkins';

const light = createSkin('light');
const dark = createSkin('dark');
const unavailable = createSkin('unavailable', { isAvailable: false });
const ID_OF_PARTNER_SKIN = '4';
const partnerSkin = createSkin(ID_OF_PARTNER_SKIN);
const skins = [light, dark, unavailable, partnerSkin];

const lamp = { productId: '@tovra/lamp' };
const partnerShield = { productId: '@pmr/shield' };

// Only devices that aren't from the partner bring the ordinary skins to a customer of the partner.
describe('the skins that are offered to', () => {
  it.each([
    ['a user without devices', { isPartnerUser: false, themeId: 'light', devices: [] }, [light, dark]],
    ['a user with a lamp', { isPartnerUser: false, themeId: 'light', devices: [lamp] }, [light, dark]],
    [
      'a customer of the partner',
      { isPartnerUser: true, themeId: 'light', devices: [partnerShield] },
      [partnerSkin],
    ],
    [
      'a customer of the partner with a lamp',
      { isPartnerUser: true, themeId: 'light', devices: [partnerShield, lamp] },
      [light, dark, partnerSkin],
    ],
    [
      'a user who already has the partner’s skin',
      { isPartnerUser: false, themeId: partnerSkin.id, devices: [] },
      [partnerSkin],
    ],
    [
      'a user who already has the partner’s skin, and a lamp',
      { isPartnerUser: false, themeId: partnerSkin.id, devices: [lamp] },
      [light, dark, partnerSkin],
    ],
  ])('%s', (_, user, offered) => {
    expect(getSelectableSkins(skins, user)).toEqual(offered);
  });
});

describe('a customer of the partner', () => {
  const customer = { isPartnerUser: true, themeId: partnerSkin.id, devices: [] };

  it('gets the partner’s skin even while it is unavailable', () => {
    const unavailablePartnerSkin = { ...partnerSkin, isAvailable: false };

    expect(getSelectableSkins([light, unavailablePartnerSkin], customer)).toEqual([unavailablePartnerSkin]);
  });

  it('gets the other skins if the partner’s skin doesn’t exist', () => {
    expect(getSelectableSkins([light], customer)).toEqual([light]);
  });
});

function createSkin(id: string, { isAvailable = true } = {}) {
  return { id, isAvailable } as AppTheme;
}

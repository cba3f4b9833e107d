import { describe, expect, it } from 'vitest';
import type { AppTheme } from '#/core/themes/themes';
import { getSelectableSkins } from './getSelectableSkins';

const light = createSkin('light');
const dark = createSkin('dark');
const unavailable = createSkin('unavailable', { isAvailable: false });
const partnerSkin = createSkin('4'); // the app recognises the partner's skin by this id
const skins = [light, dark, unavailable, partnerSkin];

// The ids of the app's own products begin with "@tovra".
const ownLamp = { productId: '@tovra/lamp' };
const partnerShield = { productId: '@pmr/shield' };

const ordinaryUser = { isPartnerUser: false, themeId: 'light', devices: [] };

// The app also controls devices of a partner, whose customers have a skin of their own. Customers of the partner only get
// the ordinary skins if they also have one of the app's own products. Users of the partner's skin count as customers, too.
describe('the settings offer', () => {
  it.each([
    ['the ordinary skins to a user without devices', {}, [light, dark]],
    ['the ordinary skins to a user with a lamp', { devices: [ownLamp] }, [light, dark]],
    [
      'only the partner’s skin to a customer of the partner',
      { isPartnerUser: true, devices: [partnerShield] },
      [partnerSkin],
    ],
    [
      'all skins to a customer of the partner who also has a lamp',
      { isPartnerUser: true, devices: [partnerShield, ownLamp] },
      [light, dark, partnerSkin],
    ],
    ['only the partner’s skin to a user who already uses it', { themeId: partnerSkin.id }, [partnerSkin]],
    [
      'all skins to a user who already uses the partner’s skin and has a lamp',
      { themeId: partnerSkin.id, devices: [ownLamp] },
      [light, dark, partnerSkin],
    ],
  ])('%s', (_, user, offered) => {
    expect(getSelectableSkins(skins, { ...ordinaryUser, ...user })).toEqual(offered);
  });
});

describe('a customer of the partner', () => {
  const customer = { isPartnerUser: true, themeId: partnerSkin.id, devices: [] };

  it('gets the partner’s skin even while it is unavailable', () => {
    const unavailablePartnerSkin = { ...partnerSkin, isAvailable: false };

    expect(getSelectableSkins([light, unavailablePartnerSkin], customer)).toEqual([unavailablePartnerSkin]);
  });

  it('gets the ordinary skins if the list of skins lacks the partner’s', () => {
    expect(getSelectableSkins([light], customer)).toEqual([light]);
  });
});

function createSkin(id: string, { isAvailable = true } = {}) {
  return { id, isAvailable } as AppTheme;
}

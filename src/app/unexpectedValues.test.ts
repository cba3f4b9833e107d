/*
 * Puts odd values into the first lamp in the cloud, lets a phone read the home, and checks what
 * arrives in the phone's store. Known fields with unusable values are dropped or corrected, while
 * unknown fields are kept. A phone is started before each test, and the last two tests also save
 * the home, so that a correction shows up in the cloud.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { type Phone, settingsInCloud, startPhoneInUse } from './testing/phonesOfOneCloud';
import { readAndSaveHome } from './testing/savedHome';

let phone: Phone;
beforeEach(async () => {
  phone = await startPhoneInUse();
});

describe('when a phone reads a lamp from the cloud', () => {
  it('it keeps a field and a state that only newer apps know', async () => {
    const lampBefore = lampOnPhone();
    Object.assign(lampInCloud(), { mood: ['calm'], updateState: 'PAUSED' });

    await phone.readCloud();

    expect(lampOnPhone()).toEqual({ ...lampBefore, mood: ['calm'], updateState: 'PAUSED' });
  });

  it('it leaves out a name that is not a text', async () => {
    const lampBefore = lampOnPhone();
    Object.assign(lampInCloud(), { name: { en: 'Lamp', de: 'Lampe' } });

    await phone.readCloud();

    // toEqual treats an undefined field like a missing one, so the phone may drop the name or keep
    // it as undefined.
    expect(lampOnPhone()).toEqual({ ...lampBefore, name: undefined });
  });

  it('it leaves out a filter that would crash its screens', async () => {
    const lampBefore = lampOnPhone();
    const modelNo = { toString: 1 }; // can't be converted to text, which a screen would try
    Object.assign(lampInCloud(), { filterInfo: { modelNo } });

    await phone.readCloud();

    expect(lampOnPhone()).toEqual({ ...lampBefore, filterInfo: undefined });
  });

  it('it shows the lamp even if the product is missing', async () => {
    Object.assign(lampInCloud(), { productId: undefined });

    await phone.readCloud();

    expect(lampOnPhone()).toMatchObject({ productId: '' });
  });
});

it.each([
  ['a firmware version that is a number', { wrong: { firmwareVersion: 3 }, right: { firmwareVersion: '3' } }],
  ['a product that is null', { wrong: { productId: null }, right: { productId: '' } }],
])('%s is corrected on the phone, and in the cloud with the next change', async (_, { wrong, right }) => {
  Object.assign(lampInCloud(), wrong);
  // Copied after the wrong value is stored, so the saved lamp may differ only in the corrected
  // field, for example 3 becoming '3'.
  const lampBefore = structuredClone(lampInCloud());

  await phone.readCloud();
  expect(lampOnPhone()).toMatchObject(right);

  await readAndSaveHome(phone);
  expect(lampInCloud()).toEqual({ ...lampBefore, ...right });
});

const lampInCloud = () => settingsInCloud().devices[0]!;
const lampOnPhone = () => phone.store.getState().devices[lampInCloud().localDeviceId];

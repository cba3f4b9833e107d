import { describe, expect } from 'vitest';
import { HOME_PASSWORD } from '../simulated-home/wireless/wifiNetworks.ts';
import { it } from './fixtures.ts';
import { openScreenReader } from './screenReader.ts';
import { unpack } from './unpack.ts';

// The focus must also reach screens that are still sliding in.
it.override('appOptions', { reducesMotion: false });

describe('with keyboard and screen reader', () => {
  it('a lamp can be set up', async ({ home, phone }) => {
    const { press, moveFocusTo, expectFocusOn } = await openScreenReader(phone);
    await unpack(home, 'Hall lamp', '@tovra.lighting.rgb-cw-ww.e27');

    await press('button Add');
    await expectFocusOn('button Add device');
    await press('button Add device');
    await expectFocusOn('heading Connection mode');
    await press('button Next');
    await expectFocusOn('heading Device found');
    await press('button Connect device');
    await expectFocusOn('heading Connect device');
    await moveFocusTo('textbox Wi-Fi password');
    await phone.page.keyboard.type(HOME_PASSWORD);
    await press('button Connect device');
    await expectFocusOn('heading All done!');
    await press('button Finish setup');
    await expectFocusOn('button Add');

    await moveFocusTo('button Lamp 6'); // the home already had five lamps
  });

  it('a lamp can be coloured', async ({ home, phone }) => {
    const { press, moveFocusTo, expectFocusOn } = await openScreenReader(phone);
    const lamp = home.device('Sofa lamp');
    lamp.change({ status: 'on', mode: 'rgb', color: { red: 255, green: 0, blue: 0 } });

    await press('button Sofa lamp');
    await expectFocusOn('heading Sofa lamp');
    await press('tab Color');
    await moveFocusTo('slider Color');
    await phone.page.keyboard.press('PageUp');
    await expect.poll(() => lamp.state.color).toEqual({ red: 255, green: 128, blue: 0 });

    await phone.page.keyboard.press('Escape');
    await expectFocusOn('button Sofa lamp');
  });

  it('a lamp can be added to a routine', async ({ phone }) => {
    const { press, pressBackwards, moveFocusTo, expectFocusOn } = await openScreenReader(phone);

    await press('tab Automation Service');
    await press('tab Routine');
    await press('button Create routine');
    await expectFocusOn('heading Add new routine');
    await moveFocusTo('textbox Name');
    await phone.page.keyboard.type('Morning');
    await press('button Monday');
    await press('button Add new task');
    await expectFocusOn('heading Add new task');
    await press('button Devices');
    await expectFocusOn('heading Select devices');
    await press('checkbox Sofa lamp');
    await pressBackwards('button Select');
    await expectFocusOn('button Devices Sofa lamp');
    await press('button Save task');
    await expectFocusOn('button Add new task');
    await press('button Save routine');

    await expectFocusOn('button Morning');
  });

  it('a lamp can be removed', async ({ phone }) => {
    const { press, pressBackwards, expectFocusOn } = await openScreenReader(phone);

    await press('button Sofa lamp');
    await expectFocusOn('heading Sofa lamp');
    await pressBackwards('button settings');
    await expectFocusOn('heading Settings');
    await press('button Remove device');
    await press('button Yes');

    // The focus moves to the next device in the list.
    await expectFocusOn('button Bedside lamp');
  });
});

import { beforeEach, expect, it } from 'vitest';
import { ProductIds } from '#/core/productIds';
import { lampsAtNoon } from '../testing/automations';
import { type AutomationHome, openAutomationHome } from './testing/openAutomationHome';

// An automation consists of actions, each for one kind of device. The action "Light" switches lamps on.

let home: AutomationHome;

beforeEach(async () => {
  home = await openAutomationHome();
  home.addLamp('lamp');
  home.addVacuum('vacuum');
});

it('a vacuum that the user adds to an action for a lamp gets its own action with the same name', async () => {
  const automation = lampsAtNoon('Lunch', ['lamp']);
  await home.openAutomation(automation);
  await home.selectDevicesOfAction('Light', ['lamp', 'vacuum']);
  await home.save();

  expect(home.getStored(automation)).toStrictEqual({
    ...automation,
    actions: [
      {
        name: 'Light',
        entityInfo: [{ localDeviceId: 'lamp', productId: ProductIds.E27_RGB }],
        service: { deviceType: 'light', state: { status: 'on', fade: { in: 0 } } },
      },
      {
        name: 'Light',
        entityInfo: [{ localDeviceId: 'vacuum', productId: ProductIds.ZR2 }],
        service: { deviceType: 'vacuumrobot', state: { cleaning: 'off' } }, // the default for vacuums
      },
    ],
  });
});

it('a lamp that is no longer in the home leaves the action when the user selects its devices', async () => {
  const automation = lampsAtNoon('Lunch', ['lamp', 'removed lamp']);
  await home.openAutomation(automation);
  await home.selectDevicesOfAction('Light', ['lamp', 'vacuum']);
  await home.save();

  expect(home.getStored(automation)?.actions).toMatchObject([
    { entityInfo: [{ localDeviceId: 'lamp' }] },
    { entityInfo: [{ localDeviceId: 'vacuum' }] },
  ]);
});

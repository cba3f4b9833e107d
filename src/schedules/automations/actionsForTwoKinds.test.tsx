import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { AutomationService } from '#/communication/cloud/api/automationService';
import { openTestControls } from '#/control/testing/openTestControls';
import { ModalRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import type { Automation } from '#/devices/schedules/automation';
import { automationActions } from '#/devices/schedules/automationsSlice';
import { chooseDevices } from '#/effects/testing/choose';
import { button, EmptyScreen, openScreen, showScreens } from '#/effects/testing/showScreens';
import { lampsAtNoon } from '../testing/automations';
import { AutomationScreen } from './AutomationScreen';
import { EditActionScreen } from './EditActionScreen';
import { EditAutomationScreen } from './EditAutomationScreen';

// An action is for one kind of device. If the user adds a vacuum to an action for lamps, the app makes two actions of it.

let home: ReturnType<typeof openTestControls>;

beforeEach(async () => {
  vi.spyOn(AutomationService, 'saveAutomation').mockResolvedValue(undefined);
  home = openTestControls();
  home.addDevice('lamp', {}, { onboardingComplete: true });
  home.addDevice('vacuum', {}, { onboardingComplete: true, productId: ProductIds.ZR2 });
  await showScreens(home, {
    List: AutomationScreen,
    [ModalRoute.EDIT_AUTOMATION]: EditAutomationScreen,
    [ModalRoute.EDIT_ACTION]: EditActionScreen,
    [ModalRoute.SELECT_DEVICES]: EmptyScreen, // `chooseDevices` replaces what the user does there
  });
});

describe('when the user adds a vacuum to an action for lamps,', () => {
  it('the lamp and the vacuum get separate actions with the same name', async () => {
    const { actions } = await addVacuumTo(automationWithAction('Light', ['lamp']));

    expect(actions).toMatchObject([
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
    ]);
  });

  it('a lamp that is no longer at home is removed from the action', async () => {
    const { actions } = await addVacuumTo(automationWithAction('Light', ['lamp', 'removed lamp']));

    expect(actions).toMatchObject([
      { entityInfo: [{ localDeviceId: 'lamp' }] },
      { entityInfo: [{ localDeviceId: 'vacuum' }] },
    ]);
  });

  it('the rest of the automation stays the same', async () => {
    const automation = automationWithAction('Light', ['lamp']);
    const saved = await addVacuumTo(automation);
    expect(saved).toStrictEqual({ ...automation, actions: expect.any(Array) });
  });

  it('`soundEnabled` is removed if no action plays a sound', async () => {
    const automation = automationWithAction('Light', ['lamp']);
    const saved = await addVacuumTo({ ...automation, soundEnabled: true });
    expect(saved).not.toHaveProperty('soundEnabled');
  });

  function automationWithAction(name: string, lampIds: string[]): Automation {
    const automation = lampsAtNoon('Lunch', lampIds);
    return { ...automation, actions: [{ ...automation.actions[0]!, name }] };
  }

  async function addVacuumTo(automation: Automation) {
    home.store.dispatch(automationActions.addAutomation(automation));
    await userEvent.click(button(automation.name));
    await userEvent.click(page.getByRole('button', { name: /^Light/ }));
    await userEvent.click(page.getByRole('button', { name: /^Devices/ }));
    const { lamp, vacuum } = home.store.getState().devices;
    chooseDevices([lamp!, vacuum!]);
    await userEvent.click(button('Save action'));
    await userEvent.click(button('Save automation'));
    await expect.poll(openScreen).toBe('List');
    return home.store.getState().automations[automation.id]!;
  }
});

import { expect, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import type { AutomationAction, DeviceServiceState } from '#/devices/schedules/automation';
import { chooseDevices, chooseWhite } from '#/effects/testing/choose';
import { button, EmptyScreen, showScreens } from '#/effects/testing/showScreens';
import { EditActionScreen } from '../EditActionScreen';

/** The devices of the home. */
const productIds = {
  'colour lamp': ProductIds.E27_RGB,
  'white lamp': ProductIds.E27,
  'vintage lamp': ProductIds.G95, // has no cold white
  'LED shield': ProductIds.VANTERI_BLACK_SHIELD, // has colours, but no white
  'air purifier': ProductIds.AIR_PUVRA,
};

/** The app's presets for white. */
const whiteIds = { '4000 K': 502 };

type DeviceName = keyof typeof productIds;

/** Opens a home, and the editor for actions of automations in it. */
export async function openActionEditor() {
  const home = openTestControls();
  for (const [name, productId] of Object.entries(productIds)) home.addDevice(name, {}, { productId });
  await showScreens(home, {
    Form: EmptyScreen,
    [ModalRoute.EDIT_ACTION]: EditActionScreen,
    [ModalRoute.SELECT_DEVICES]: EmptyScreen,
    [ModalRoute.SELECT_COLOR_TEMPERATURE]: EmptyScreen,
  });
  const handleSubmitAction = vi.fn<(action: AutomationAction) => void>();

  return {
    /** The form of the automation, which receives the saved action. */
    handleSubmitAction,

    /** Opens an action of an automation, and returns it. */
    openAction(devices: DeviceName[], state: DeviceServiceState): AutomationAction {
      const entityInfo = devices.map((name) => ({ localDeviceId: name, productId: productIds[name] }));
      const action = { name: 'Light', entityInfo, service: { deviceType: 'light', state } };
      navigate(ModalRoute.EDIT_ACTION, { action, handleSubmitAction });
      return action;
    },

    /** Selects one device in place of all that were selected before. */
    async replaceDevicesBy(name: DeviceName) {
      await userEvent.click(page.getByRole('button', { name: /^Devices/ }));
      chooseDevices([home.store.getState().devices[name]!]);
    },

    async selectWhite(name: keyof typeof whiteIds) {
      await userEvent.click(page.getByRole('button', { name: /^White/ }));
      chooseWhite(whiteIds[name]);
    },

    async deleteColor(name: string) {
      await userEvent.click(button(`delete ${name}`));
      await expect.element(button(`delete ${name}`)).not.toBeInTheDocument();
    },

    /** Presses the button that saves the action, and returns what its devices will do. */
    async saveAndGetState() {
      await userEvent.click(button('Save action'));
      return handleSubmitAction.mock.lastCall?.[0].service?.state;
    },
  };
}

export type ActionEditor = Awaited<ReturnType<typeof openActionEditor>>;

/*
 * Checks that a trigger's colour survives the form when the app's colours arrive late. The form
 * opens with a complete trigger whose colour isn't in the list yet, then the list is extended in
 * the store, and the trigger is saved without an edit. What is submitted must equal what was
 * passed in.
 */
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { appActions, getConfig } from '#/core/appSlice';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import type { AutomationTrigger } from '#/devices/schedules/automation';
import { button, EmptyScreen, showScreens } from '#/effects/testing/showScreens';
import { EditTriggerScreen } from './EditTriggerScreen';

// The form looks up a trigger's colour in the app's list, which can arrive late.
it('a trigger keeps its colour even if the list of colours arrives after the form has opened', async () => {
  const inkColour = { red: 1, green: 2, blue: 3 };
  // This is the same colour as `inkColour`: the hex pairs 01, 02 and 03 are red 1, green 2 and
  // blue 3.
  const ink = { id: 99, color: '#010203', label: { en: 'Ink', de: 'Tinte' } }; // as in the app's list
  const trigger: AutomationTrigger = {
    name: 'Dark',
    device: {
      entityInfo: [{ localDeviceId: 'lamp', productId: ProductIds.E27_RGB }],
      service: { deviceType: 'light', state: { status: 'on', color: inkColour } },
    },
  };
  const home = openTestControls();
  home.addDevice('lamp', {});
  await showScreens(home, { Form: EmptyScreen, [ModalRoute.EDIT_TRIGGER]: EditTriggerScreen });
  const handleSubmitTrigger = vi.fn();
  navigate(ModalRoute.EDIT_TRIGGER, { handleSubmitTrigger, trigger });
  // The form has to be on the screen before the colour arrives. Otherwise the test would only
  // cover a list that is complete from the start.
  await expect.element(page.getByText('Lamp as Trigger')).toBeVisible(); // the headline of the form's lamp fields

  const config = { ...getConfig(home.store.getState()), customColors: [ink] };
  home.store.dispatch(appActions.setConfig(config));
  // Waits until the form shows the new colour, because an earlier save would miss the case that
  // this test is for.
  await expect.element(page.getByText('Ink')).toBeVisible();
  await userEvent.click(button('Save trigger'));

  expect(handleSubmitTrigger).toHaveBeenCalledExactlyOnceWith(trigger);
});

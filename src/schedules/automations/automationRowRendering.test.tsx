import type { ComponentProps } from 'react';
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { AutomationService } from '#/communication/cloud/api/automationService';
import { openTestControls } from '#/control/testing/openTestControls';
import { automationActions } from '#/devices/schedules/automationsSlice';
import { lampsAtNoon } from '../testing/automations';
import { AutomationListView } from './AutomationListView';

/** The text of each label that renders. Each row has one label, with the name of its automation. */
const renderedNames: (string | undefined)[] = [];
vi.mock('#/ui/Label', async (load) => {
  const { Label } = await load<typeof import('#/ui/Label')>();
  return {
    Label: (props: ComponentProps<typeof Label>) => {
      renderedNames.push(props.text);
      return <Label {...props} />;
    },
  };
});

it('when the user switches an automation off, the rows of the others don’t render again', async () => {
  vi.spyOn(AutomationService, 'saveAutomation').mockResolvedValue(undefined);
  const home = openTestControls();
  const others = Array.from({ length: 99 }, (_, index) => `Other ${index}`);
  for (const name of ['Lunch', ...others])
    home.store.dispatch(automationActions.addAutomation(lampsAtNoon(name)));
  home.show(<AutomationListView />);
  await expect.poll(() => renderedNames.length).toBe(100);
  renderedNames.length = 0;

  await userEvent.click(page.getByRole('switch', { name: 'Lunch', exact: true }));
  await expect.poll(() => home.store.getState().automations.Lunch?.isEnabled).toBe(false);
  await expect.element(page.getByRole('progressbar', { name: 'saving' })).not.toBeInTheDocument();

  expect(new Set(renderedNames)).toEqual(new Set(['Lunch']));
  // "Lunch" renders for the user's press, for the stored change, and when saving has ended.
  expect(renderedNames.length).toBeLessThanOrEqual(3);
});

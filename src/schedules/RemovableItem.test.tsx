import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { lampTask, wakeup } from '#/control/testing/schedules';
import { TestScreens } from '#/control/testing/TestScreens';
import { ModalRoute } from '#/core/navigation/routes';
import type { Automation } from '#/devices/schedules/automation';
import { AutomationFormView } from './automations/AutomationFormView';
import { RoutineFormView } from './routines/RoutineFormView';

vi.mock('#/communication/cloud/socket/socket');

const names = ['one', 'two', 'three', 'four'];
const actions = names.map((name) => ({
  name,
  entityInfo: [{ localDeviceId: name, productId: '' }],
  service: { deviceType: 'light', state: { status: 'on' as const } },
}));
const automation: Automation = { id: '', name: '', isEnabled: true, triggers: [], actions, conditions: [] };
const routine = wakeup([], { tasks: names.map((name) => ({ ...lampTask([name]), name })) });

test.each([
  ['a routine', () => <RoutineFormView initialValues={routine} onSave={vi.fn()} />],
  [
    'an automation',
    () => <AutomationFormView initialValues={automation} headline="" isSaving={false} onSave={vi.fn()} />,
  ],
])('removing one part of %s leaves no other part swiped open', async (_, Form) => {
  const home = openTestControls();
  for (const name of names) home.addDevice(name, {});
  home.show(<TestScreens screens={{ [ModalRoute.EDIT_ROUTINES]: Form }} />);
  const row = (name: string) => page.getByRole('button', { name: new RegExp(`^${name}`) });
  const leftOf = (name: string) => row(name).element().getBoundingClientRect().left;
  await expect.element(row('four')).toBeVisible();
  const atRest = leftOf('four');
  for (const name of ['one', 'three']) {
    const [sourcePosition, targetPosition] = [250, 100].map((x) => ({ x, y: 20 }));
    await userEvent.dragAndDrop(row(name), row(name), { sourcePosition, targetPosition, steps: 5 });
    await expect.poll(() => leftOf(name)).toBeLessThan(atRest - 50);
  }
  await userEvent.click(page.getByRole('button', { name: 'Remove one' }));
  await expect.element(row('one')).not.toBeInTheDocument();
  await expect.poll(() => ['two', 'three', 'four'].map(leftOf)).toEqual([atRest, atRest, atRest]);
});

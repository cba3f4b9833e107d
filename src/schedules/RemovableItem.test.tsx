import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { createWakeupRoutine, lampTask } from '#/control/testing/schedules';
import { showScreens } from '#/control/testing/showScreens';
import type { Automation } from '#/devices/schedules/automation';
import { AutomationFormView } from './automations/AutomationFormView';
import { RoutineFormView } from './routines/RoutineFormView';

/*
 * Swiping a row to the left uncovers a button that removes it. If a row stayed open after a removal, that button could
 * belong to another row, and the user would remove the wrong one.
 */

const LAMPS = ['desk', 'shelf', 'floor', 'ceiling'];

/** A routine with a task for each lamp. */
const RoutineForm = () => {
  const tasks = LAMPS.map((name) => ({ ...lampTask([name]), name }));
  return <RoutineFormView initialValues={createWakeupRoutine([], { tasks })} onSave={vi.fn()} />;
};

/** An automation with an action for each lamp. */
const AutomationForm = () => {
  const actions: Automation['actions'] = LAMPS.map((name) => ({
    name,
    entityInfo: [{ localDeviceId: name, productId: '' }],
    service: { deviceType: 'light', state: { status: 'on' } },
  }));
  const automation = { id: '', name: '', isEnabled: true, triggers: [], conditions: [], actions };
  return <AutomationFormView initialValues={automation} headline="" isSaving={false} onSave={vi.fn()} />;
};

it.each([
  ['the tasks of a routine', RoutineForm],
  ['the actions of an automation', AutomationForm],
])('among %s, no row stays open after another open row was removed', async (_, Form) => {
  const home = openTestControls();
  for (const name of LAMPS) home.addDevice(name, {});
  await showScreens(home, { Form: <Form /> });
  await expect.element(row('ceiling')).toBeVisible();
  await swipeOpen('desk');
  await swipeOpen('floor');
  await expect.poll(listOpenRows).toEqual(['desk', 'floor']);

  await userEvent.click(removeButton('desk'));

  await expect.element(row('desk')).not.toBeInTheDocument();
  await expect.poll(listOpenRows).toEqual([]);
});

function row(name: string) {
  return page.getByRole('button', { name: new RegExp(`^${name}`) });
}

function removeButton(name: string) {
  return page.getByRole('button', { name: `Remove ${name}` });
}

/** Returns the rows whose button for the removal is visible. In closed rows, it is transparent. */
function listOpenRows() {
  return LAMPS.filter((name) => removeButton(name).query()?.checkVisibility({ opacityProperty: true }));
}

/** Drags a row 150 pixels to the left, which is far enough for it to stay open. */
async function swipeOpen(name: string) {
  await userEvent.dragAndDrop(row(name), row(name), {
    sourcePosition: { x: 250, y: 20 },
    targetPosition: { x: 100, y: 20 },
    steps: 5,
  });
}

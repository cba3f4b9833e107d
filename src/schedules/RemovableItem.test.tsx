import { beforeEach, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { lampTask, wakeup } from '#/control/testing/schedules';
import { TestScreens } from '#/control/testing/TestScreens';
import type { Automation } from '#/devices/schedules/automation';
import { AutomationFormView } from './automations/AutomationFormView';
import { RoutineFormView } from './routines/RoutineFormView';

const LAMPS = ['one', 'two', 'three', 'four'];

/** A routine with a task for each lamp. */
const RoutineForm = () => {
  const tasks = LAMPS.map((name) => ({ ...lampTask([name]), name }));
  return <RoutineFormView initialValues={wakeup([], { tasks })} onSave={vi.fn()} />;
};

/** An automation with an action for each lamp. */
const AutomationForm = () => {
  const actions: Automation['actions'] = LAMPS.map((name) => ({
    name,
    entityInfo: [{ localDeviceId: name, productId: '' }],
    service: { deviceType: 'light', state: { status: 'on' } },
  }));
  const automation = { id: '', name: '', isEnabled: true, triggers: [], actions, conditions: [] };
  return <AutomationFormView initialValues={automation} headline="" isSaving={false} onSave={vi.fn()} />;
};

let home: ReturnType<typeof openTestControls>;

beforeEach(() => {
  home = openTestControls();
  for (const name of LAMPS) home.addDevice(name, {});
});

it.each([
  ['task of a routine', RoutineForm],
  ['action of an automation', AutomationForm],
])('removing one %s closes another one that is swiped open', async (_, Form) => {
  home.show(<TestScreens screens={{ Form }} />);
  await expect.element(row('four')).toBeVisible();
  const closed = leftEdgeOf('four');
  await swipeOpen('one');
  await swipeOpen('three');
  await expect.poll(() => leftEdgeOf('three')).toBeLessThan(closed - 50);

  await userEvent.click(page.getByRole('button', { name: 'Remove one' }));

  await expect.element(row('one')).not.toBeInTheDocument();
  await expect.poll(() => leftEdgeOf('two')).toBe(closed);
  await expect.poll(() => leftEdgeOf('three')).toBe(closed);
  await expect.poll(() => leftEdgeOf('four')).toBe(closed);
});

function row(name: string) {
  return page.getByRole('button', { name: new RegExp(`^${name}`) });
}

function leftEdgeOf(name: string) {
  return row(name).element().getBoundingClientRect().left;
}

/** Drags a row to the left, which uncovers its button for removing it. */
async function swipeOpen(name: string) {
  await userEvent.dragAndDrop(row(name), row(name), {
    sourcePosition: { x: 250, y: 20 },
    targetPosition: { x: 100, y: 20 },
    steps: 5,
  });
}

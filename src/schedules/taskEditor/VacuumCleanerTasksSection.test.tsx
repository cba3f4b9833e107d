import { useReducer } from 'react';
import { beforeEach, describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { TaskEditLocation } from './taskEdit';
import { VacuumCleanerTasksSection } from './VacuumCleanerTasksSection';
import { generateVacuumInitialState, vacuumCleanerReducer } from './vacuumTaskState';

const start = page.getByRole('switch', { name: 'Start', exact: true });
const dock = page.getByRole('switch', { name: 'Dock', exact: true });
const mode = page.getByRole('button', { name: 'Puvra mode' });
const suctionPower = page.getByRole('button', { name: 'Suction power' });

/** A task either starts a vacuum or stops it. A vacuum that is stopped can also return to its dock. */
describe('the fields for a vacuum in a new task', () => {
  beforeEach(async () => {
    openTestControls().show(<VacuumFields />);
    await expect.element(start).toBeChecked();
  });

  it('have a suction power while the vacuum is started, but no dock', async () => {
    await expect.element(suctionPower).toBeVisible();
    await expect.element(dock).not.toBeInTheDocument();
  });

  it('have a dock while the vacuum is stopped, but no suction power', async () => {
    await switchOff(start);
    await expect.element(dock).toBeVisible();
    await expect.element(suctionPower).not.toBeInTheDocument();
  });

  it('can’t start the vacuum while it returns to its dock', async () => {
    await switchOff(start);
    await userEvent.click(dock);
    await expect.element(start).not.toBeInTheDocument();

    await switchOff(dock);
    await expect.element(start).toBeVisible();
  });

  it('forget the chosen mode when the vacuum is stopped', async () => {
    const spotMode = page.getByRole('button', { name: 'Puvra mode: Spot' });
    await chooseMode('Spot');
    await expect.element(spotMode).toBeVisible();

    await switchOff(start);
    await userEvent.click(start);

    await expect.element(mode).toBeVisible();
    await expect.element(spotMode).not.toBeInTheDocument();
  });
});

async function switchOff(toggle: typeof start) {
  await expect.element(toggle).toBeChecked();
  await userEvent.click(toggle);
}

/** Opens the list of modes, chooses one and closes the list, whose heading then names the mode. */
async function chooseMode(name: string) {
  await userEvent.click(mode);
  await userEvent.click(page.getByRole('button', { name }));
  await userEvent.click(mode);
}

function VacuumFields() {
  const newTask = generateVacuumInitialState(TaskEditLocation.EDIT_TASK, {});
  const [state, dispatch] = useReducer(vacuumCleanerReducer, newTask);
  return <VacuumCleanerTasksSection state={state} dispatch={dispatch} />;
}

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

describe('the vacuum fields of a new task', () => {
  beforeEach(() => openTestControls().show(<VacuumFields />));

  it('start the vacuum, and don’t offer its dock', async () => {
    await expect.element(start).toBeChecked();
    await expect.element(suctionPower).toBeVisible();
    await expect.element(dock).not.toBeInTheDocument();
  });

  it('offer only the dock if the vacuum should return to it', async () => {
    await userEvent.click(start);
    await expect.element(suctionPower).not.toBeInTheDocument();

    await userEvent.click(dock);
    await expect.element(start).not.toBeInTheDocument();

    await userEvent.click(dock);
    await expect.element(start).toBeVisible();
  });

  it('forget the mode when the vacuum is stopped', async () => {
    const spotMode = page.getByRole('button', { name: 'Puvra mode: Spot' });
    await userEvent.click(mode);
    await userEvent.click(page.getByRole('button', { name: 'Spot' }));
    await userEvent.click(mode);
    await expect.element(spotMode).toBeVisible();

    await userEvent.click(start);
    await userEvent.click(start);

    await expect.element(mode).toBeVisible();
    await expect.element(spotMode).not.toBeInTheDocument();
  });
});

function VacuumFields() {
  const newTask = generateVacuumInitialState(TaskEditLocation.EDIT_TASK, {});
  const [state, dispatch] = useReducer(vacuumCleanerReducer, newTask);
  return <VacuumCleanerTasksSection state={state} dispatch={dispatch} />;
}

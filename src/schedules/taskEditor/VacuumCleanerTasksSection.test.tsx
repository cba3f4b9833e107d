import { useReducer } from 'react';
import { beforeEach, describe, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { button } from '#/ui/testing/button';
import { TaskEditLocation } from './taskEdit';
import { listControls, toggle } from './testing/formControls';
import { VacuumCleanerTasksSection } from './VacuumCleanerTasksSection';
import { generateVacuumInitialState, vacuumCleanerReducer } from './vacuumTaskState';

// A task either starts a vacuum or stops it. A vacuum that is stopped can also return to its dock.
describe('the form for a vacuum in a new task', () => {
  const mode = button(/^PUVRA MODE/);

  beforeEach(async () => {
    renderInKit(<VacuumFields />);
    await expect.element(toggle('Start')).toBeChecked();
  });

  it('has a suction power while the vacuum is started, but no dock', async () => {
    await expect.element(button(/^SUCTION POWER/)).toBeVisible();
    await expect.element(toggle('Dock')).not.toBeInTheDocument();
  });

  it('only has switches for the dock and a start while the vacuum is stopped', async () => {
    await userEvent.click(toggle('Start'));
    await expect.poll(listControls).toEqual(['Dock switch', 'Start switch']);
  });

  it('can’t start the vacuum while it returns to its dock', async () => {
    await userEvent.click(toggle('Start'));
    await userEvent.click(toggle('Dock'));
    await expect.element(toggle('Dock')).toBeChecked();
    await expect.element(toggle('Start')).not.toBeInTheDocument();

    await userEvent.click(toggle('Dock'));
    await expect.element(toggle('Start')).toBeVisible();
  });

  it('forgets the chosen mode when the vacuum is stopped', async () => {
    await userEvent.click(mode); // opens the list of modes
    await userEvent.click(button('Spot'));
    await userEvent.click(mode);
    await expect.element(button(/^PUVRA MODE: Spot/)).toBeVisible();

    await userEvent.click(toggle('Start'));
    await userEvent.click(toggle('Start'));

    await expect.element(mode).toBeVisible();
    await expect.element(button(/^PUVRA MODE: Spot/)).not.toBeInTheDocument();
  });
});

function VacuumFields() {
  const newTask = generateVacuumInitialState(TaskEditLocation.EDIT_TASK, {});
  const [state, dispatch] = useReducer(vacuumCleanerReducer, newTask);
  return <VacuumCleanerTasksSection state={state} dispatch={dispatch} />;
}

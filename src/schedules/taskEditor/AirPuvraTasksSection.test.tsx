import { type ReactNode, useReducer } from 'react';
import { describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { chooseScenario } from '#/control/testing/choose';
import { openTestControls } from '#/control/testing/openTestControls';
import { EmptyScreen, showScreens } from '#/control/testing/showScreens';
import { ModalRoute } from '#/core/navigation/routes';
import { listControls } from '../testing/listControls';
import { AirPuvraTasksSection } from './AirPuvraTasksSection';
import { airPuvraReducer, generateAirPuvraInitialState } from './airPuvraTaskState';
import { TaskEditLocation } from './taskEdit';

const modeSwitch = page.getByRole('switch', { name: 'Mode', exact: true });
const button = (name: string) => page.getByRole('button', { name });

it('the form for purifiers in an automation has a power, a mode and a scene', async () => {
  await showForm(AutomationForm);
  await expect.poll(listControls).toEqual(['Power switch', 'Mode switch', 'Scene']);
});

describe('the form for purifiers in a routine', () => {
  it('has a power, a mode, a duration, a scene and "Off after routine"', async () => {
    await showForm(RoutineForm);
    const fields = ['Power switch', 'Mode switch', 'Duration: 10 min.', 'Scene', 'Off after routine switch'];
    await expect.poll(listControls).toEqual(fields);
  });

  it('has no field for a scene while "Mode" is switched on', async () => {
    await showForm(RoutineForm);

    await userEvent.click(modeSwitch);
    await expect.element(button('Scene')).not.toBeInTheDocument();

    await userEvent.click(modeSwitch);
    await expect.element(button('Scene')).toBeVisible();
  });

  it('selects the gust mode when "Mode" is switched on, until the user chooses another one', async () => {
    await showForm(RoutineForm);

    await userEvent.click(modeSwitch);
    await expect.element(button('Gust mode')).toHaveAttribute('aria-pressed', 'true');

    await userEvent.click(button('Pet mode'));
    await expect.element(button('Pet mode')).toHaveAttribute('aria-pressed', 'true');
    await expect.element(button('Gust mode')).toHaveAttribute('aria-pressed', 'false');
  });

  it('has no fields for a mode and a duration while a scene is chosen', async () => {
    await showForm(RoutineForm);

    const smokingScene = 201; // one of the app's own scenes
    await userEvent.click(button('Scene'));
    chooseScenario(smokingScene);

    const clearSceneButton = 'delete Smoking';
    const fields = ['Power switch', 'Scene: Smoking', clearSceneButton, 'Off after routine switch'];
    await expect.poll(listControls).toEqual(fields);
  });
});

const AutomationForm = () => <PurifierForm editor={TaskEditLocation.AUTOMATION_EDIT_ACTION} />;
const RoutineForm = () => <PurifierForm editor={TaskEditLocation.EDIT_TASK} />;

function PurifierForm({ editor }: { editor: TaskEditLocation }) {
  const [state, dispatch] = useReducer(airPuvraReducer, generateAirPuvraInitialState(editor, {}));
  return <AirPuvraTasksSection title="Air" location={editor} state={state} dispatch={dispatch} />;
}

async function showForm(Form: () => ReactNode) {
  await showScreens(openTestControls(), { Form, [ModalRoute.SELECT_SCENARIO]: EmptyScreen });
}

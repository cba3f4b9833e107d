import { type ReactNode, useReducer } from 'react';
import { beforeEach, describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { ModalRoute } from '#/core/navigation/routes';
import { chooseScenario } from '#/effects/testing/choose';
import { EmptyScreen, showScreens } from '#/effects/testing/showScreens';
import { listControls } from '../testing/listControls';
import { AirPuvraTasksSection } from './AirPuvraTasksSection';
import { airPuvraReducer, generateAirPuvraInitialState } from './airPuvraTaskState';
import { TaskEditLocation } from './taskEdit';

const button = (name: string) => page.getByRole('button', { name });

it('an action of an automation can set the power, mode and scene of air purifiers', async () => {
  await showForm(AutomationForm);
  await expect.poll(listControls).toEqual(['Power', 'Mode', 'Scene']);
});

describe('the form for air purifiers in a task of a routine', () => {
  const mode = page.getByRole('switch', { name: 'Mode', exact: true });

  beforeEach(async () => {
    await showForm(RoutineForm);
    await expect
      .poll(listControls)
      .toEqual(['Power', 'Mode', 'Duration: 10 min.', 'Scene', 'Off after routine']);
  });

  it('has no field for a scene while "Mode" is switched on', async () => {
    await userEvent.click(mode);
    await expect.element(button('Scene')).not.toBeInTheDocument();

    await userEvent.click(mode);
    await expect.element(button('Scene')).toBeVisible();
  });

  it('has the gust mode selected until the user chooses another mode', async () => {
    await userEvent.click(mode);
    await expect.element(button('Gust mode')).toHaveAttribute('aria-pressed', 'true');

    await userEvent.click(button('Pet mode'));
    await expect.element(button('Pet mode')).toHaveAttribute('aria-pressed', 'true');
    await expect.element(button('Gust mode')).toHaveAttribute('aria-pressed', 'false');
  });

  it('has no fields for a mode and a duration while a scene is chosen', async () => {
    await userEvent.click(button('Scene')); // opens the list of scenes, which is an empty screen in this test
    const smokingScene = 201;
    chooseScenario(smokingScene); // replaces the user's choice in the list
    await expect
      .poll(listControls)
      .toEqual(['Power', 'Scene: Smoking', 'delete Smoking', 'Off after routine']);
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

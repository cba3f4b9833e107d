import { useReducer } from 'react';
import { beforeEach, describe, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { chooseScenario } from '#/control/testing/choose';
import { openTestControls } from '#/control/testing/openTestControls';
import { showScreens } from '#/control/testing/showScreens';
import { ModalRoute } from '#/core/navigation/routes';
import { button } from '#/ui/testing/button';
import { AirPuvraTasksSection } from './AirPuvraTasksSection';
import { airPuvraReducer, generateAirPuvraInitialState } from './airPuvraTaskState';
import { TaskEditLocation } from './taskEdit';
import { listControls, toggle } from './testing/formControls';

// When users edit a task or an automation, they choose what its air purifiers do.

describe('the form for air purifiers in a task of a routine or timer', () => {
  beforeEach(() => showFields(TaskEditLocation.EDIT_TASK));

  it('has a power, a mode, a duration, a scene and "Off after routine"', async () => {
    const fields = ['Power switch', 'Mode switch', 'Duration: 10 min.', 'Scene', 'Off after routine switch'];
    await expect.poll(listControls).toEqual(fields);
  });

  it('has no scene while "Mode" is switched on', async () => {
    await userEvent.click(toggle('Mode'));
    await expect.element(button('Scene')).not.toBeInTheDocument();

    await userEvent.click(toggle('Mode'));
    await expect.element(button('Scene')).toBeVisible();
  });

  it('selects the gust mode when "Mode" is switched on, until the user chooses another one', async () => {
    await userEvent.click(toggle('Mode'));
    await expect.element(button('Gust mode')).toHaveAttribute('aria-pressed', 'true');

    await userEvent.click(button('Pet mode'));
    await expect.element(button('Pet mode')).toHaveAttribute('aria-pressed', 'true');
    await expect.element(button('Gust mode')).toHaveAttribute('aria-pressed', 'false');
  });

  it('has no mode and no duration while a scene is chosen', async () => {
    const smokingScene = 201; // one of the app's own scenes
    await userEvent.click(button('Scene'));
    chooseScenario(smokingScene);

    const fields = ['Power switch', 'Scene: Smoking', 'delete Smoking', 'Off after routine switch'];
    await expect.poll(listControls).toEqual(fields);
  });
});

it('the form for air purifiers in an automation has a power, a mode and a scene', async () => {
  await showFields(TaskEditLocation.AUTOMATION_EDIT_ACTION);
  await expect.poll(listControls).toEqual(['Power switch', 'Mode switch', 'Scene']);
});

function PurifierFields({ editor }: { editor: TaskEditLocation }) {
  const [state, dispatch] = useReducer(airPuvraReducer, generateAirPuvraInitialState(editor, {}));
  return <AirPuvraTasksSection title="Air" location={editor} state={state} dispatch={dispatch} />;
}

async function showFields(editor: TaskEditLocation) {
  const fields = <PurifierFields editor={editor} />;
  await showScreens(openTestControls(), {
    Form: fields,
    [ModalRoute.SELECT_SCENARIO]: null,
  });
}

import { useReducer } from 'react';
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

it('in an action of an automation, the fields for air purifiers are the power, a mode and a scene', async () => {
  await showFields(TaskEditLocation.AUTOMATION_EDIT_ACTION);
  await expect.poll(listControls).toEqual(['Power', 'Mode', 'Scene']);
});

describe('in a task, the fields for air purifiers', () => {
  const mode = page.getByRole('switch', { name: 'Mode', exact: true });

  beforeEach(async () => {
    await showFields(TaskEditLocation.EDIT_TASK);
    await expect
      .poll(listControls)
      .toEqual(['Power', 'Mode', 'Duration: 10 min.', 'Scene', 'Off after routine']);
  });

  it('have no scene while a mode is used', async () => {
    await userEvent.click(mode);
    await expect.element(button('Scene')).not.toBeInTheDocument();

    await userEvent.click(mode);
    await expect.element(button('Scene')).toBeVisible();
  });

  it('use the gust mode until the user chooses another one', async () => {
    await userEvent.click(mode);
    await expect.element(button('Gust mode')).toHaveAttribute('aria-pressed', 'true');

    await userEvent.click(button('Pet mode'));
    await expect.element(button('Pet mode')).toHaveAttribute('aria-pressed', 'true');
  });

  it('have no mode and no duration while a scene is chosen', async () => {
    await userEvent.click(button('Scene'));
    const idOfSmoking = 201;
    chooseScenario(idOfSmoking);
    await expect
      .poll(listControls)
      .toEqual(['Power', 'Scene: Smoking', 'delete Smoking', 'Off after routine']);
  });
});

let shownEditor: TaskEditLocation;

async function showFields(editor: TaskEditLocation) {
  shownEditor = editor;
  const screens = { Form: PurifierFields, [ModalRoute.SELECT_SCENARIO]: EmptyScreen };
  await showScreens(openTestControls(), screens);
}

function PurifierFields() {
  const [state, dispatch] = useReducer(airPuvraReducer, generateAirPuvraInitialState(shownEditor, {}));
  return <AirPuvraTasksSection title="Air" location={shownEditor} state={state} dispatch={dispatch} />;
}

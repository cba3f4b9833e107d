import { useReducer } from 'react';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { listControls } from '../testing/listControls';
import { AirPuvraTasksSection } from './AirPuvraTasksSection';
import { airPuvraReducer, generateAirPuvraInitialState } from './airPuvraTaskState';
import { TaskEditLocation } from './taskEdit';

const navigate = vi.hoisted(() => vi.fn());
vi.mock('#/core/navigation/navigation', () => ({ navigate }));

const SMOKING_SCENARIO = 201;

const button = (name: string) => page.getByRole('button', { name });

describe('the air purifier fields of an action', () => {
  it('have no duration', async () => {
    openTestControls().show(<PurifierFields editor={TaskEditLocation.AUTOMATION_EDIT_ACTION} />);

    await expect.poll(listControls).toEqual(['Power', 'Mode', 'Scene']);
  });
});

describe('the air purifier fields of a task', () => {
  beforeEach(async () => {
    openTestControls().show(<PurifierFields editor={TaskEditLocation.EDIT_TASK} />);
    await expect
      .poll(listControls)
      .toEqual(['Power', 'Mode', 'Duration10 min.', 'Scene', 'Off after routine']);
  });

  it('have no scenario while a mode is chosen', async () => {
    const mode = page.getByRole('switch', { name: 'Mode', exact: true });
    await userEvent.click(mode);

    await expect.element(button('Gust mode')).toHaveAttribute('aria-pressed', 'true');
    await expect.element(button('Scene')).not.toBeInTheDocument();

    await userEvent.click(button('Pet mode'));

    await expect.element(button('Pet mode')).toHaveAttribute('aria-pressed', 'true');

    await userEvent.click(mode);

    await expect.element(button('Scene')).toBeVisible();
  });

  it('have no mode and no duration while a scenario is chosen', async () => {
    await userEvent.click(button('Scene'));
    navigate.mock.lastCall![1].handleSelectScenario(SMOKING_SCENARIO);

    await expect.poll(listControls).toEqual(['Power', 'SceneSmoking', 'delete Smoking', 'Off after routine']);
  });
});

function PurifierFields({ editor }: { editor: TaskEditLocation }) {
  const [state, dispatch] = useReducer(airPuvraReducer, generateAirPuvraInitialState(editor, {}));
  return <AirPuvraTasksSection title="Air" location={editor} state={state} dispatch={dispatch} />;
}

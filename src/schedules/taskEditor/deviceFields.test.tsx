import { type ReactNode, useReducer } from 'react';
import { beforeEach, describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { chooseScenario, chooseScene } from '#/control/testing/choose';
import { openTestControls } from '#/control/testing/openTestControls';
import { EmptyScreen, openScreen, openScreenParams, showScreens } from '#/control/testing/showScreens';
import { ModalRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { AirPuvraTasksSection } from './AirPuvraTasksSection';
import { airPuvraReducer, generateAirPuvraInitialState } from './airPuvraTaskState';
import { LampTasksSection } from './LampTasksSection';
import { generateLampInitialState, type LampTaskState, lampReducer } from './lampTaskState';
import { TaskEditLocation } from './taskEdit';
import { VacuumCleanerTasksSection } from './VacuumCleanerTasksSection';
import { generateVacuumInitialState, vacuumCleanerReducer } from './vacuumTaskState';

// When users edit a task or an automation, they choose what its devices do. Each kind of device has its own fields.

const COLOUR_LAMP = ProductIds.E27_RGB;
const WHITE_LAMP = ProductIds.E27;
const LED_SHIELD = ProductIds.VANTERI_BLACK_SHIELD;

const DAYLIGHT_SCENE = 101; // one of the app's own scenes

const field = (name: string) => page.getByRole('button', { name });
const toggle = (name: string) => page.getByRole('switch', { name, exact: true });

describe('in a task of a routine or timer, the fields for lamps', () => {
  const editor = TaskEditLocation.EDIT_TASK;

  it('are the power, the brightness and a scene', async () => {
    await showFields(<LampFields editor={editor} />);
    await expect.poll(listControls).toEqual(['Power switch', 'Brightness slider', 'Scene']);
  });

  it('show that the chosen scene was removed', async () => {
    const removedScene = 999; // no scene has this id
    await showFields(<LampFields editor={editor} values={{ sceneId: removedScene }} />);
    await expect
      .poll(listControls)
      .toEqual(['Power switch', 'Brightness slider', 'Scene: not available', 'delete Scene']);
  });

  it('lose the chosen brightness and scene if lamps are switched off and on again', async () => {
    await showFields(<LampFields editor={editor} values={{ brightness: 7, sceneId: DAYLIGHT_SCENE }} />);
    const brightness = page.getByRole('slider');
    await expect.element(brightness).toHaveTextContent('7%');

    await userEvent.click(toggle('Power'));
    await expect.element(brightness).not.toBeInTheDocument();
    await userEvent.click(toggle('Power'));

    await expect.element(brightness).toHaveTextContent('50%'); // the default
    await expect.poll(listControls).toEqual(['Power switch', 'Brightness slider', 'Scene']);
  });
});

describe('in an action of an automation, the fields for lamps', () => {
  const editor = TaskEditLocation.AUTOMATION_EDIT_ACTION;

  it('are for everything that a colour lamp can do', async () => {
    await showFields(<LampFields editor={editor} />);
    await expect
      .poll(listControls)
      .toEqual(['Power switch', 'Fade in: 0 ms', 'Brightness switch', 'Color', 'White', 'Scene']);
  });

  it('are only the power and the time for fading out if the action switches lamps off', async () => {
    await showFields(<LampFields editor={editor} values={{ power: false, fadeOut: 2500 }} />);
    const twoAndAHalfSeconds = '2 s 50 cs'; // cs are hundredths of a second
    await expect.poll(listControls).toEqual(['Power switch', `Fade out: ${twoAndAHalfSeconds}`]);
  });
});

describe('in a trigger of an automation, the fields for lamps', () => {
  const editor = TaskEditLocation.AUTOMATION_EDIT_TRIGGER;

  it('no longer offer whites and scenes once a colour is chosen', async () => {
    const idOfRed = 300; // in the app's list of colours
    await showFields(<LampFields editor={editor} values={{ colorId: idOfRed }} />);
    await expect
      .poll(listControls)
      .toEqual(['Power switch', 'Brightness switch', 'Color: Red', 'delete Red']);
  });

  it('have a slider once the brightness is switched on', async () => {
    await showFields(<LampFields editor={editor} values={{ brightnessActive: true }} />);
    await expect
      .poll(listControls)
      .toEqual(['Power switch', 'Brightness switch', 'Brightness slider', 'Color', 'White', 'Scene']);
  });

  // White lamps have no colours, and LED shields have no whites. The parameters tell the list of scenes about that.
  it.each([
    [
      'a colour lamp',
      {
        lamps: [COLOUR_LAMP],
        choices: ['Color', 'White', 'Scene'],
        scenes: { isAllDevicesRgb: true, someDevicesLedShield: false },
      },
    ],
    [
      'a colour lamp and a white lamp',
      {
        lamps: [COLOUR_LAMP, WHITE_LAMP],
        choices: ['White', 'Scene'],
        scenes: { isAllDevicesRgb: false, someDevicesLedShield: false },
      },
    ],
    [
      'a colour lamp and an LED shield',
      {
        lamps: [COLOUR_LAMP, LED_SHIELD],
        choices: ['Color', 'Scene'],
        scenes: { isAllDevicesRgb: false, someDevicesLedShield: true },
      },
    ],
  ])('only offer what all these lamps can show: %s', async (_, { lamps, choices, scenes }) => {
    await showFields(<LampFields editor={editor} lamps={lamps} />);
    await expect.poll(listControls).toEqual(['Power switch', 'Brightness switch', ...choices]);

    await userEvent.click(field('Scene'));
    expect(openScreen()).toBe(ModalRoute.SELECT_SCENE);
    expect(openScreenParams()).toMatchObject(scenes);
  });

  it('offer whites again when the chosen scene is cleared', async () => {
    await showFields(<LampFields editor={editor} />);
    await userEvent.click(field('Scene'));
    chooseScene(DAYLIGHT_SCENE);
    await expect.element(field('White')).not.toBeInTheDocument();

    await userEvent.click(field('delete Daylight'));
    await expect.element(field('White')).toBeVisible();
  });
});

describe('in a task of a routine or timer, the fields for air purifiers', () => {
  const editor = TaskEditLocation.EDIT_TASK;

  it('are a power, a mode, a duration, a scene and "Off after routine"', async () => {
    await showFields(<PurifierFields editor={editor} />);
    const fields = ['Power switch', 'Mode switch', 'Duration: 10 min.', 'Scene', 'Off after routine switch'];
    await expect.poll(listControls).toEqual(fields);
  });

  it('have no scene while "Mode" is switched on', async () => {
    await showFields(<PurifierFields editor={editor} />);

    await userEvent.click(toggle('Mode'));
    await expect.element(field('Scene')).not.toBeInTheDocument();

    await userEvent.click(toggle('Mode'));
    await expect.element(field('Scene')).toBeVisible();
  });

  it('select the gust mode when "Mode" is switched on, until the user chooses another one', async () => {
    await showFields(<PurifierFields editor={editor} />);

    await userEvent.click(toggle('Mode'));
    await expect.element(field('Gust mode')).toHaveAttribute('aria-pressed', 'true');

    await userEvent.click(field('Pet mode'));
    await expect.element(field('Pet mode')).toHaveAttribute('aria-pressed', 'true');
    await expect.element(field('Gust mode')).toHaveAttribute('aria-pressed', 'false');
  });

  it('have no mode and no duration while a scene is chosen', async () => {
    await showFields(<PurifierFields editor={editor} />);

    const smokingScene = 201; // one of the app's own scenes
    await userEvent.click(field('Scene'));
    chooseScenario(smokingScene);

    await expect
      .poll(listControls)
      .toEqual(['Power switch', 'Scene: Smoking', 'delete Smoking', 'Off after routine switch']);
  });
});

it('in an automation, the fields for air purifiers are a power, a mode and a scene', async () => {
  await showFields(<PurifierFields editor={TaskEditLocation.AUTOMATION_EDIT_ACTION} />);
  await expect.poll(listControls).toEqual(['Power switch', 'Mode switch', 'Scene']);
});

// A task either starts a vacuum or stops it. A vacuum that is stopped can also return to its dock.
describe('in a new task, the fields for a vacuum', () => {
  const mode = field('Puvra mode');

  beforeEach(async () => {
    await showFields(<VacuumFields />);
    await expect.element(toggle('Start')).toBeChecked();
  });

  it('have a suction power while the vacuum is started, but no dock', async () => {
    await expect.element(field('Suction power')).toBeVisible();
    await expect.element(toggle('Dock')).not.toBeInTheDocument();
  });

  it('have a dock while the vacuum is stopped, but no suction power', async () => {
    await userEvent.click(toggle('Start'));
    await expect.element(toggle('Dock')).toBeVisible();
    await expect.element(field('Suction power')).not.toBeInTheDocument();
  });

  it('can’t start the vacuum while it returns to its dock', async () => {
    await userEvent.click(toggle('Start'));
    await userEvent.click(toggle('Dock'));
    await expect.element(toggle('Dock')).toBeChecked();
    await expect.element(toggle('Start')).not.toBeInTheDocument();

    await userEvent.click(toggle('Dock'));
    await expect.element(toggle('Start')).toBeVisible();
  });

  it('forget the chosen mode when the vacuum is stopped', async () => {
    await userEvent.click(mode); // opens the list of modes
    await userEvent.click(field('Spot'));
    await userEvent.click(mode);
    await expect.element(field('Puvra mode: Spot')).toBeVisible();

    await userEvent.click(toggle('Start'));
    await userEvent.click(toggle('Start'));

    await expect.element(mode).toBeVisible();
    await expect.element(field('Puvra mode: Spot')).not.toBeInTheDocument();
  });
});

interface LampFieldsProps {
  editor: TaskEditLocation;
  /** The product ids of the selected lamps. By default, a colour lamp. */
  lamps?: string[];
  /** The values that differ from those of a new record. */
  values?: Partial<LampTaskState>;
}

/** The fields for some lamps with the newest firmware. */
function LampFields({ editor, lamps = [COLOUR_LAMP], values }: LampFieldsProps) {
  const newRecord = generateLampInitialState(editor, {}, [], []);
  const [state, dispatch] = useReducer(lampReducer, { ...newRecord, ...values });
  const selectedDevices = lamps.map((productId) => ({
    localDeviceId: productId,
    productId,
    firmwareVersion: 'V9.9.9.999',
  }));
  return (
    <LampTasksSection
      title="Lamps"
      location={editor}
      state={state}
      dispatch={dispatch}
      entityState={{ selectedDevices, selectedRooms: [], selectedDeviceGroups: [] }}
    />
  );
}

function PurifierFields({ editor }: { editor: TaskEditLocation }) {
  const [state, dispatch] = useReducer(airPuvraReducer, generateAirPuvraInitialState(editor, {}));
  return <AirPuvraTasksSection title="Air" location={editor} state={state} dispatch={dispatch} />;
}

function VacuumFields() {
  const newTask = generateVacuumInitialState(TaskEditLocation.EDIT_TASK, {});
  const [state, dispatch] = useReducer(vacuumCleanerReducer, newTask);
  return <VacuumCleanerTasksSection state={state} dispatch={dispatch} />;
}

async function showFields(fields: ReactNode) {
  await showScreens(openTestControls(), {
    Form: () => fields,
    [ModalRoute.SELECT_SCENE]: EmptyScreen,
    [ModalRoute.SELECT_SCENARIO]: EmptyScreen,
  });
}

/**
 * Returns all controls on the page, from top to bottom, such as "Power switch" and "Brightness slider". Buttons have only
 * their name, or "Name: value".
 */
function listControls() {
  const controls = document.querySelectorAll<HTMLElement>('[role=switch], [role=slider], button');
  // biome-ignore lint/performance/useDomNodeTextContent: has a new line between the name of a button and its value
  return [...controls].map(({ role, ariaLabel, innerText }) => {
    const name = ariaLabel ?? innerText.replace('\n', ': ');
    return role === 'button' ? name : `${name} ${role}`;
  });
}

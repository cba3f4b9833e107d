import { useReducer } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { ProductIds } from '#/core/productIds';
import { AirPuvraTasksSection } from './AirPuvraTasksSection';
import { airPuvraReducer, generateAirPuvraInitialState } from './airPuvraTaskState';
import { LampTasksSection } from './LampTasksSection';
import { generateLampInitialState, type LampTaskState, lampReducer } from './lampTaskState';
import { SoundTaskSection } from './SoundTaskSection';
import { TaskEditLocation } from './taskEdit';
import { VacuumCleanerTasksSection } from './VacuumCleanerTasksSection';
import { generateVacuumInitialState, vacuumCleanerReducer } from './vacuumTaskState';

vi.mock('#/communication/cloud/socket/socket');
const navigate = vi.hoisted(() => vi.fn());
vi.mock('#/core/navigation/navigation', () => ({ navigate }));

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
  navigate.mockReset();
});

const { EDIT_TASK, AUTOMATION_EDIT_ACTION, AUTOMATION_EDIT_TRIGGER } = TaskEditLocation;
const toggle = (name: string) => page.getByRole('switch', { name, exact: true });
const row = (name: string) => page.getByRole('button', { name });
/** Returns the names of all controls, from top to bottom. */
const offered = () =>
  [...document.querySelectorAll('[role=switch], [role=slider], button')].map(
    (control) => control.getAttribute('aria-label') ?? control.textContent,
  );

interface LampsProps {
  location: TaskEditLocation;
  change?: Partial<LampTaskState>;
}

function Lamps({ location, change }: LampsProps) {
  const [state, dispatch] = useReducer(lampReducer, null, () => ({
    ...generateLampInitialState(location, {}, [], []),
    ...change,
  }));
  const selectedDevices = Object.values(home.store.getState().devices);
  const entityState = { selectedDevices, selectedRooms: [], selectedDeviceGroups: [] };
  return <LampTasksSection title="Lamps" {...{ state, dispatch, entityState, location }} />;
}

const NEW = { firmwareVersion: 'V9.9.9.999' };

test.each<[string, LampsProps, string[], string[]]>([
  ['a task', { location: EDIT_TASK }, [ProductIds.E27_RGB], ['Power', 'Brightness', 'Scene']],
  [
    'an action',
    { location: AUTOMATION_EDIT_ACTION },
    [ProductIds.E27_RGB],
    ['Power', 'Fade in0 ms', 'Brightness', 'Color', 'White', 'Scene'],
  ],
  [
    'an action that switches off',
    { location: AUTOMATION_EDIT_ACTION, change: { power: false, fadeOut: 2500 } },
    [ProductIds.E27_RGB],
    ['Power', 'Fade out2 s 50 cs '],
  ],
  [
    'a trigger with a white lamp',
    { location: AUTOMATION_EDIT_TRIGGER, change: { brightnessActive: true } },
    [ProductIds.E27_RGB, ProductIds.E27],
    ['Power', 'Brightness', 'Brightness', 'White', 'Scene'],
  ],
  [
    'a trigger with an LED shield',
    { location: AUTOMATION_EDIT_TRIGGER },
    [ProductIds.E27_RGB, ProductIds.VANTERI_BLACK_SHIELD],
    ['Power', 'Brightness', 'Color', 'Scene'],
  ],
  [
    'a trigger with a colour',
    { location: AUTOMATION_EDIT_TRIGGER, change: { colorId: 300 } },
    [ProductIds.E27_RGB],
    ['Power', 'Brightness', 'ColorRed', 'delete Red'],
  ],
  [
    'a task whose scene was removed',
    { location: EDIT_TASK, change: { sceneId: 999 } },
    [ProductIds.E27_RGB],
    ['Power', 'Brightness', 'Scenenot available', 'delete Scene'],
  ],
])('offers the right lamp fields for %s', async (_, props, productIds, controls) => {
  for (const productId of productIds) home.addDevice(productId, {}, { productId, ...NEW });
  home.show(<Lamps {...props} />);
  await expect.poll(offered).toEqual(controls);
});

test('a chosen scene hides the other choices until it is cleared', async () => {
  home.addDevice('lamp', {});
  home.show(<Lamps location={AUTOMATION_EDIT_TRIGGER} />);
  await userEvent.click(row('Scene'));
  const [route, params] = navigate.mock.lastCall!;
  expect([route, params.isAllDevicesRgb]).toEqual(['ModalSelectScene', true]);
  params.handleSelectScene(101);
  await expect.element(row('White')).not.toBeInTheDocument();
  await userEvent.click(row('delete'));
  await expect.element(row('White')).toBeVisible();
});

test('switching lamps off and on again resets the values of a task', async () => {
  home.addDevice('lamp', {});
  home.show(<Lamps location={EDIT_TASK} change={{ brightness: 7, sceneId: 101 }} />);
  await expect.element(page.getByRole('slider')).toHaveTextContent('7%');
  await userEvent.click(toggle('Power'));
  await expect.element(page.getByRole('slider')).not.toBeInTheDocument();
  await userEvent.click(toggle('Power'));
  await expect.element(page.getByRole('slider')).toHaveTextContent('50%');
  await expect.element(row('delete')).not.toBeInTheDocument();
});

function Vacuum() {
  const [state, dispatch] = useReducer(vacuumCleanerReducer, generateVacuumInitialState(EDIT_TASK, {}));
  return <VacuumCleanerTasksSection state={state} dispatch={dispatch} />;
}

test('a vacuum either cleans or returns to its dock', async () => {
  home.show(<Vacuum />);
  await userEvent.click(row('Puvra mode'));
  await userEvent.click(row('Spot'));
  await userEvent.click(row('Puvra mode'));
  await expect.element(row('Puvra mode: Spot')).toBeVisible();
  await expect.element(toggle('Dock')).not.toBeInTheDocument();
  await userEvent.click(toggle('Start'));
  await expect.element(row('Suction power')).not.toBeInTheDocument();
  await userEvent.click(toggle('Dock'));
  await expect.element(toggle('Start')).not.toBeInTheDocument();
  await userEvent.click(toggle('Dock'));
  await userEvent.click(toggle('Start'));
  await expect.element(row('Puvra mode')).toBeVisible();
  await expect.element(row('Puvra mode: Spot')).not.toBeInTheDocument();
});

function AirPurifier({ location }: { location: TaskEditLocation }) {
  const [state, dispatch] = useReducer(airPuvraReducer, generateAirPuvraInitialState(location, {}));
  return <AirPuvraTasksSection title="Air" {...{ state, dispatch, location }} />;
}

test('an air purifier runs either in a mode or in a scenario', async () => {
  home.show(<AirPurifier location={EDIT_TASK} />);
  await expect.poll(offered).toEqual(['Power', 'Mode', 'Duration10 min.', 'Scene', 'Off after routine']);
  await userEvent.click(toggle('Mode'));
  await expect.element(row('Gust mode')).toHaveAttribute('aria-pressed', 'true');
  await userEvent.click(row('Pet mode'));
  await expect.element(row('Pet mode')).toHaveAttribute('aria-pressed', 'true');
  await expect.element(row('Scene')).not.toBeInTheDocument();
  await userEvent.click(toggle('Mode'));
  await userEvent.click(row('Scene'));
  navigate.mock.lastCall![1].handleSelectScenario(201);
  await expect.poll(offered).toEqual(['Power', 'SceneSmoking', 'delete Smoking', 'Off after routine']);
  home.show(<AirPurifier location={AUTOMATION_EDIT_ACTION} />);
  await expect.poll(offered).toEqual(['Power', 'Mode', 'Scene']);
});

test('a sound can be chosen and looped', async () => {
  const [navigateToSoundSelection, setLoopFlag] = [vi.fn(), vi.fn()];
  home.show(
    <SoundTaskSection soundName="Rain" loopFlag={false} {...{ navigateToSoundSelection, setLoopFlag }} />,
  );
  await userEvent.click(row('Rain'));
  expect(navigateToSoundSelection).toHaveBeenCalledExactlyOnceWith();
  await userEvent.click(toggle('Loop'));
  expect(setLoopFlag).toHaveBeenCalledExactlyOnceWith(true);
});

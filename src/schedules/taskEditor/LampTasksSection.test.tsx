import { useReducer } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { ModalRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { listControls } from '../testing/listControls';
import { LampTasksSection } from './LampTasksSection';
import { generateLampInitialState, type LampTaskState, lampReducer } from './lampTaskState';
import { TaskEditLocation } from './taskEdit';

const navigate = vi.hoisted(() => vi.fn());
vi.mock('#/core/navigation/navigation', () => ({ navigate }));

const {
  EDIT_TASK: TASK,
  AUTOMATION_EDIT_ACTION: ACTION,
  AUTOMATION_EDIT_TRIGGER: TRIGGER,
} = TaskEditLocation;

const COLOUR_LAMP = ProductIds.E27_RGB;
const WHITE_LAMP = ProductIds.E27;
const LED_SHIELD = ProductIds.VANTERI_BLACK_SHIELD;

const RED = 300;
const WARM_SCENE = 101;
const REMOVED_SCENE = 999;

let home: ReturnType<typeof openTestControls>;

beforeEach(() => {
  navigate.mockReset();
  home = openTestControls();
});

it.each<[string, LampFieldsProps & { lamps: string[]; controls: string[] }]>([
  ['a task', { editor: TASK, lamps: [COLOUR_LAMP], controls: ['Power', 'Brightness', 'Scene'] }],
  [
    'a task whose scene was removed',
    {
      editor: TASK,
      lamps: [COLOUR_LAMP],
      values: { sceneId: REMOVED_SCENE },
      controls: ['Power', 'Brightness', 'Scenenot available', 'delete Scene'],
    },
  ],
  [
    'an action',
    {
      editor: ACTION,
      lamps: [COLOUR_LAMP],
      controls: ['Power', 'Fade in0 ms', 'Brightness', 'Color', 'White', 'Scene'],
    },
  ],
  [
    'an action that switches off',
    {
      editor: ACTION,
      lamps: [COLOUR_LAMP],
      values: { power: false, fadeOut: 2500 },
      controls: ['Power', 'Fade out2 s 50 cs '],
    },
  ],
  [
    'a trigger with a colour',
    {
      editor: TRIGGER,
      lamps: [COLOUR_LAMP],
      values: { colorId: RED },
      controls: ['Power', 'Brightness', 'ColorRed', 'delete Red'],
    },
  ],
  [
    'a trigger with a brightness, for which a white lamp is selected as well',
    {
      editor: TRIGGER,
      lamps: [COLOUR_LAMP, WHITE_LAMP],
      values: { brightnessActive: true },
      controls: ['Power', 'Brightness', 'Brightness', 'White', 'Scene'],
    },
  ],
  [
    'a trigger for which an LED shield is selected as well',
    {
      editor: TRIGGER,
      lamps: [COLOUR_LAMP, LED_SHIELD],
      controls: ['Power', 'Brightness', 'Color', 'Scene'],
    },
  ],
])('shows only the fields that apply to %s', async (_, { lamps, controls, ...props }) => {
  const newestFirmware = 'V9.9.9.999';
  for (const productId of lamps)
    home.addDevice(productId, {}, { productId, firmwareVersion: newestFirmware });

  home.show(<LampFields {...props} />);

  await expect.poll(listControls).toEqual(controls);
});

it('offers scenes for colour lamps if all selected lamps are colour lamps', async () => {
  home.addDevice('lamp', {});
  home.show(<LampFields editor={TRIGGER} />);

  await userEvent.click(field('Scene'));

  expect(navigate.mock.lastCall).toEqual([
    ModalRoute.SELECT_SCENE,
    expect.objectContaining({ isAllDevicesRgb: true }),
  ]);
});

it('hides the other kinds of light until the chosen scene is cleared', async () => {
  home.addDevice('lamp', {});
  home.show(<LampFields editor={TRIGGER} />);

  await userEvent.click(field('Scene'));
  navigate.mock.lastCall![1].handleSelectScene(WARM_SCENE);
  await expect.element(field('White')).not.toBeInTheDocument();

  await userEvent.click(field('delete'));
  await expect.element(field('White')).toBeVisible();
});

it('resets the brightness and the scene of a task if its lamps are switched off and on again', async () => {
  home.addDevice('lamp', {});
  home.show(<LampFields editor={TASK} values={{ brightness: 7, sceneId: WARM_SCENE }} />);
  const power = page.getByRole('switch', { name: 'Power', exact: true });
  const brightness = page.getByRole('slider');
  await expect.element(brightness).toHaveTextContent('7%');

  await userEvent.click(power);
  await expect.element(brightness).not.toBeInTheDocument();
  await userEvent.click(power);

  await expect.element(brightness).toHaveTextContent('50%');
  await expect.element(field('delete')).not.toBeInTheDocument();
});

interface LampFieldsProps {
  editor: TaskEditLocation;
  /** The values that differ from those of a new record. */
  values?: Partial<LampTaskState>;
}

/** The fields for all lamps of the home. */
function LampFields({ editor, values }: LampFieldsProps) {
  const [state, dispatch] = useReducer(lampReducer, {
    ...generateLampInitialState(editor, {}, [], []),
    ...values,
  });
  const selectedDevices = Object.values(home.store.getState().devices);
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

function field(name: string) {
  return page.getByRole('button', { name });
}

import { type RouteProp, useRoute } from '@react-navigation/native';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/TestScreens';
import { natureSounds } from '#/core/appConfig/natureSounds';
import { type AppScreens, navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute, Route } from '#/core/navigation/routes';
import type { Effect } from '#/devices/effects/effect';
import { effectActions, scenes } from '#/devices/effects/effectsSlice';
import { lampScenes } from '#/devices/effects/lampScenes';
import { AlertProvider } from '#/ui/alerts/AlertProvider';
import { Button } from '#/ui/Button';
import { AddNewEffectScreen } from './AddNewEffectScreen';
import { EditEffectScreen } from './EditEffectScreen';

vi.mock('#/communication/cloud/socket/socket');
/** The id of the first effect that a user creates. */
const FIRST_FREE_ID = Math.max(...lampScenes.map(({ id }) => id)) + 1;
const api = vi.hoisted(() => ({
  getEffects: vi.fn(),
  addUpdateEffects: vi.fn(),
  deleteEffects: vi.fn(),
  sendGroupCommand: vi.fn(),
}));
vi.mock('#/communication/cloud/api/ApiProvider', () => ({ useApi: () => api }));

let controls: ReturnType<typeof openTestControls>;
/** The effects in the cloud. */
let cloudEffects: Effect[];

const button = (name: string) => page.getByRole('button', { name, exact: true });
const field = (name: string) => page.getByRole('textbox', { name, exact: true });
const name = () => field('Name');
const routeIs = (route: string) => expect.poll(() => navigationRef.getCurrentRoute()?.name).toBe(route);
const rows = () => [...document.querySelectorAll('[aria-expanded]')].map((row) => row.textContent);

beforeEach(() => {
  cloudEffects = [...scenes];
  api.getEffects.mockImplementation(async () => cloudEffects);
  api.addUpdateEffects.mockImplementation(async (changed: Effect[]) => {
    const byId = new Map([...cloudEffects, ...changed].map((effect) => [effect.id, effect]));
    cloudEffects = JSON.parse(JSON.stringify([...byId.values()]));
    return '';
  });
  controls = openTestControls();
});

async function open<Name extends 'ModalAddEffect' | 'ModalEditEffect'>(
  route: Name,
  params: AppScreens[Name],
) {
  controls.show(
    <AlertProvider>
      <TestScreens screens={screens} />
    </AlertProvider>,
  );
  await expect.poll(() => navigationRef.isReady()).toBe(true);
  navigate<'ModalAddEffect' | 'ModalEditEffect'>(route, params);
  await routeIs(route);
}

/** Replaces the screen on which the user chooses a scene. */
function FireplaceImport() {
  const { params } = useRoute<RouteProp<AppScreens, 'ModalImportEffect'>>();
  const choose = () => {
    params.handleSelectScene(108);
    navigationRef.goBack();
  };
  return <Button text="Fireplace" onPress={choose} />;
}

const screens = {
  [Route.TAB]: () => null,
  [ModalRoute.ADD_EFFECT]: AddNewEffectScreen,
  [ModalRoute.EDIT_EFFECT]: EditEffectScreen,
  [ModalRoute.IMPORT_EFFECT]: FireplaceImport,
};

test("a new effect gets its own name and id, and doesn't replace one from another phone", async () => {
  await open('ModalAddEffect', { rgb_cwww: true });
  await expect.element(button('Save')).toBeDisabled();
  await userEvent.fill(name(), '  ');
  await expect.element(button('Save')).toBeDisabled();
  await userEvent.fill(name(), 'Party ');
  await page.getByRole('button', { name: 'CW' }).click();
  await userEvent.fill(field('HEX'), 'FF8000');
  await button('00:00:05:00').click();
  for (const key of ['backspace', 'backspace', 'backspace', '2', '00']) await button(key).click();
  await page.getByRole('button', { name: 'Set time' }).click();

  const otherPhonesEffect = {
    id: FIRST_FREE_ID,
    label: 'From afar',
    colors: ['#ffffff'],
    commands: '',
    rgb: true,
  };
  cloudEffects.push(otherPhonesEffect);
  await button('Save').click();
  await routeIs(Route.TAB);
  const mine = cloudEffects.at(-1)!;
  expect(cloudEffects.at(-2)).toEqual(otherPhonesEffect);
  expect(mine).toMatchObject({
    id: FIRST_FREE_ID + 1,
    label: 'Party copy',
    colors: ['#ff8000'],
    rgb_cwww: true,
  });
  expect(mine.commands).toBe('5ch 65535 32896 0 0 0 65535 0;p 2000;');
  expect(controls.store.getState().effects.list.map(({ id }) => id)).toEqual(
    cloudEffects.map(({ id }) => id),
  );
});

test('accepts colours as people type or paste them', async () => {
  await open('ModalAddEffect', { rgb_cwww: true });
  await page.getByRole('button', { name: 'CW' }).click();
  for (const [where, typed, shown] of [
    ['HEX', 'F80', 'R255G136B0'],
    ['HEX', '#ff8000 ', 'R255G128B0'],
    ['red', '12,', 'R12G128B0'],
    ['green', '', 'R12G0B0'],
    ['blue', '300', 'R12G0B255'],
  ] as const) {
    await userEvent.fill(field(where), typed);
    await expect.poll(rows).toEqual([expect.stringContaining(shown)]);
  }
});

test.each([
  ['refuses to save', () => api.addUpdateEffects.mockResolvedValueOnce(undefined), 0],
  ['does not return its effects', () => api.getEffects.mockRejectedValueOnce(new Error('Network Error')), 1],
  [
    'saves without a response',
    () =>
      api.addUpdateEffects.mockImplementationOnce(async (late: Effect[]) => {
        cloudEffects.push(...late);
        throw new Error('Network Error');
      }),
    1,
  ],
])('if the cloud %s, the editor stays open and keeps all changes', async (_name, fail, alerts) => {
  const before = controls.store.getState().effects.list;
  await open('ModalAddEffect', { cwww: true });
  await userEvent.fill(name(), 'Mine');
  await button('Add color').click();
  const editedRows = rows();
  fail();
  await button('Save').click();
  await expect.poll(() => document.querySelectorAll('[role=alertdialog]').length).toBe(alerts);
  if (alerts) await button('OK').click();
  await expect.element(button('Save')).toBeEnabled();
  expect(rows()).toEqual(editedRows);
  expect(controls.store.getState().effects.list).toEqual(before);
  await button('Save').click();
  await routeIs(Route.TAB);
  expect(cloudEffects.at(-1)).toMatchObject({ id: FIRST_FREE_ID, label: 'Mine', cwww: true });
});

test('a changed effect plays on its lamp at once, and a removed sound is gone', async () => {
  const sound = natureSounds[0]!;
  const stored = { ...scenes.find(({ id }) => id === 110)!, sound };
  cloudEffects = [stored];
  controls.store.dispatch(effectActions.setEffects(cloudEffects));
  controls.addDevice('lamp', {}, { firmwareVersion: 'V1.1.1.310' });
  await open('ModalEditEffect', { effectId: 110, localDeviceId: 'lamp' });
  await expect.element(name()).toHaveValue('Romantic');
  await button('Remove Winter').click();
  await button('Save').click();
  await routeIs(Route.TAB);
  expect(cloudEffects[0]).not.toHaveProperty('sound');
  expect(controls.store.getState().effects.list[0]).toEqual({
    ...stored,
    colors: expect.anything(),
    sound: undefined,
  });
  const [[to, message] = []] = controls.takeSent();
  expect(to).toBe('lamp');
  expect(message).toMatchObject({ action: 'routine_run', scene: '110', commands: `${stored.commands}l 0;` });
});

test('changed steps go to every lamp that plays the effect, and its removal clears their active scene', async () => {
  const lamps = {
    opened: { mode: 'cmd', active_scene: '110' },
    other: { mode: 'cmd', active_scene: 110 },
    red: { mode: 'rgb', active_scene: '110' },
    asleep: { mode: 'cmd', active_scene: '110', status: 'off' },
    elsewhere: { mode: 'cmd', active_scene: '111' },
  };
  for (const [id, state] of Object.entries(lamps))
    controls.addDevice(id, { status: 'on', ...state }, { firmwareVersion: 'V1.1.1.310' });
  const params = { effectId: 110, localDeviceId: 'opened' };
  const sent = () => controls.takeSent().map(([to, { scene, active_scene }]) => [to, scene ?? active_scene]);
  await open('ModalEditEffect', params);
  await userEvent.fill(name(), 'Date');
  await button('Save').click();
  await routeIs(Route.TAB);
  expect(sent()).toEqual([['opened', '110']]);

  navigate<'ModalEditEffect'>('ModalEditEffect', params);
  await button('Add color').click();
  api.addUpdateEffects.mockResolvedValueOnce(undefined); // the cloud refuses
  await button('Save').click();
  await expect.element(button('Save')).toBeEnabled();
  api.addUpdateEffects.mockImplementationOnce(async ([changed]: Effect[]) => {
    cloudEffects = cloudEffects.map((effect) => (effect.id === 110 ? changed! : effect));
    throw new Error('Network Error');
  });
  await button('Save').click();
  await button('OK').click();
  expect(sent()).toEqual([]);
  await button('Save').click();
  await routeIs(Route.TAB);
  expect(sent()).toEqual([
    ['opened', '110'],
    ['other', '110'],
  ]);

  navigate<'ModalEditEffect'>('ModalEditEffect', params);
  api.deleteEffects.mockResolvedValueOnce('');
  await button('Remove effect').click();
  await button('Yes').click();
  await routeIs(Route.TAB);
  expect(sent()).toEqual([
    ['opened', '0'],
    ['other', '0'],
  ]);
});

test('renaming keeps the steps that another phone has just changed', async () => {
  await open('ModalEditEffect', { effectId: 110 });
  await expect.element(name()).toHaveValue('Romantic');
  const otherPhonesChange = { colors: ['#0000FF'], commands: '5ch 0 0 65535 0 0 65535 0;p 1000;' };
  cloudEffects = cloudEffects.map((effect) =>
    effect.id === 110 ? { ...effect, ...otherPhonesChange } : effect,
  );
  await name().fill('Blue hour');
  await button('Save').click();
  await routeIs(Route.TAB);
  expect(cloudEffects.find(({ id }) => id === 110)).toMatchObject({
    label: 'Blue hour',
    ...otherPhonesChange,
  });
});

test('a copy has the changes in the editor and the sound, and the original stays the same', async () => {
  controls.store.dispatch(effectActions.setEffects(cloudEffects));
  await open('ModalEditEffect', { effectId: 108 });
  await userEvent.fill(name(), 'Hearth');
  await button('Duplicate effect').click();
  await routeIs(Route.TAB);
  expect(cloudEffects.slice(0, -1)).toEqual(JSON.parse(JSON.stringify(scenes)));
  expect(cloudEffects.at(-1)).toMatchObject({ id: FIRST_FREE_ID, label: 'Hearth copy', sound: { id: 8 } });
});

test('an effect without steps cannot be saved or copied until undo restores them', async () => {
  await open('ModalEditEffect', { effectId: 110 });
  const copy = button('Duplicate effect');
  await expect.element(copy).toBeEnabled();
  const steps = rows().length;
  for (const remove of button('Remove').elements()) (remove as HTMLElement).click();
  await expect.poll(rows).toEqual([]);
  await expect.element(copy).toBeDisabled();
  await expect.element(button('Save')).toBeDisabled();
  for (let step = 0; step < steps; step++) await button('undo').click();
  await expect.element(copy).toBeEnabled();
  expect(rows()).toHaveLength(steps);
});

test('imports the steps and the sound of a scene, and undo restores the old steps', async () => {
  await open('ModalAddEffect', { rgb: true });
  const [first] = rows();
  await button('Import effect').click();
  await button('Fireplace').click();
  await expect.poll(() => rows().length).toBe(2);
  await expect.element(page.getByText('Fire Crackling')).toBeVisible();
  await button('undo').click();
  expect(rows()).toEqual([first]);
});

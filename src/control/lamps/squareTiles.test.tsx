import { useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { NamedColor } from '#/core/appConfig/AppConfig';
import { customColors } from '#/core/appConfig/customColors';
import { customTemperatures } from '#/core/appConfig/customTemperatures';
import { natureSounds } from '#/core/appConfig/natureSounds';
import { registerScreens } from '#/core/navigation/screenNames';
import type { Effect } from '#/devices/effects/effect';
import { effectActions } from '#/devices/effects/effectsSlice';
import { natureSoundPlayer } from '#/ui/sounds/natureSoundPlayer';
import { openTestControls } from '../testing/openTestControls';
import { ColorTile } from './ColorTile';
import { SceneTile } from './SceneTile';
import { TemperatureTile } from './TemperatureTile';

vi.mock('#/communication/cloud/socket/socket');
const navigate = vi.hoisted(() => vi.fn());
vi.mock('#/core/navigation/navigation', () => ({ navigate }));

let show: ReturnType<typeof openTestControls>['show'];
beforeEach(() => {
  ({ show } = openTestControls());
});

const color = (name: string) => customColors.find(({ label }) => label.en === name)!;
const white = (kelvin: number) => customTemperatures.find((preset) => preset.kelvin === kelvin)!;
const scene = (colors: string[], commands = ''): Effect => ({ id: 300, label: 'Sunset', colors, commands });
const colorOf = (name: string) => getComputedStyle(page.getByText(name, { exact: true }).element()).color;

test.each([
  ['Red', <ColorTile key="" isActive color={color('Red')} onPress={() => {}} />, 'white'],
  ['Yellow', <ColorTile key="" isActive color={color('Yellow')} onPress={() => {}} />, 'black'],
  ['Daylight', <TemperatureTile key="" isActive temperature={white(6500)} onPress={() => {}} />, 'black'],
  ['Warm', <TemperatureTile key="" isActive temperature={white(2000)} onPress={() => {}} />, 'white'],
  ['Sunset', <SceneTile key="" isActive scene={scene(['#000000', '#FF0000'])} onPress={() => {}} />, 'white'],
  ['Sunset', <SceneTile key="" isActive scene={scene(['#FFFFFF', '#FFFF00'])} onPress={() => {}} />, 'black'],
  ['Sunset', <SceneTile key="" isActive scene={scene([])} onPress={() => {}} />, 'black'],
])('the name %s is readable on the colours of its tile', async (name, tile, color) => {
  show(tile);
  await expect.element(page.getByText(name)).toBeVisible();
  expect(colorOf(name)).toBe(color === 'white' ? 'rgb(255, 255, 255)' : 'rgb(0, 0, 0)');
});

function Choice() {
  const [chosen, setChosen] = useState<NamedColor>();
  return ['Red', 'Blue'].map((name) => (
    <ColorTile key={name} color={color(name)} isActive={chosen === color(name)} onPress={setChosen} />
  ));
}

test('the chosen colour fills its tile, and the previous one shrinks', async () => {
  show(<Choice />);
  const tile = (name: string) => page.getByRole('button', { name });
  await expect.element(tile('Red')).toBeVisible();
  const side = tile('Red').element().clientHeight;
  const band = (name: string) => side - tile(name).element().children[0]!.clientHeight;
  expect(band('Red')).toBe(52);
  await userEvent.click(tile('Red'));
  await expect.poll(() => band('Red')).toBe(0);
  await userEvent.click(tile('Blue'));
  await expect.poll(() => [band('Red'), band('Blue')]).toEqual([52, 0]);
});

test('the colours of a scene are spaced evenly', async () => {
  show(<SceneTile scene={scene(['#FF0000', '#00FF00', '#0000FF'])} onPress={() => {}} />);
  await expect.element(page.getByText('Sunset')).toBeVisible();
  const stops = [...document.querySelectorAll('stop')].map((stop) => [
    Number(stop.getAttribute('offset')),
    stop.getAttribute('stop-color'),
  ]);
  expect(stops).toEqual([
    [0, '#FF0000'],
    [0.5, '#00FF00'],
    [1, '#0000FF'],
  ]);
});

test('the scene that a lamp is playing can be edited from its tile', async () => {
  registerScreens({ ModalEditEffect: true });
  const onPress = vi.fn();
  const draw = (isActive: boolean) => (
    <SceneTile editable localDeviceId="lamp" scene={scene(['#FF0000'])} {...{ isActive, onPress }} />
  );
  show(draw(false));
  await expect.element(page.getByRole('button', { name: 'Sunset', exact: true })).toBeVisible();
  const edit = page.getByRole('button', { name: 'edit Sunset' });
  await expect.element(edit).not.toBeInTheDocument();
  show(draw(true));
  await userEvent.click(edit);
  expect(navigate).toHaveBeenCalledExactlyOnceWith('ModalEditEffect', {
    effectId: 300,
    localDeviceId: 'lamp',
  });
  expect(onPress).not.toHaveBeenCalled();
});

test.each([
  // Whether the scene has a sound, whether it was active, whether sounds start automatically, and what the player does.
  [true, false, true, 'start'],
  [true, false, false, ''],
  [true, true, true, ''],
  [false, false, true, 'pause'],
  [false, true, false, ''],
])('pressing a scene with sound: %s, active: %s, autoplay: %s', async (...given) => {
  const [hasSound, isActive, isAutomatic, expected] = given;
  const done: string[] = [];
  vi.spyOn(natureSoundPlayer, 'startPlayback').mockImplementation(async () => void done.push('start'));
  vi.spyOn(natureSoundPlayer, 'pausePlayback').mockImplementation(async () => void done.push('pause'));
  const { store, show } = openTestControls();
  store.dispatch(effectActions.setAutoPlayState(isAutomatic));
  const sound = hasSound ? natureSounds[0] : undefined;
  const onPress = vi.fn();
  show(<SceneTile editable scene={{ ...scene(['#FF0000']), sound }} {...{ isActive, onPress }} />);
  await userEvent.click(page.getByRole('button', { name: 'Sunset', exact: true }));
  expect(onPress).toHaveBeenCalledOnce();
  await new Promise((resolve) => setTimeout(resolve));
  await expect.poll(() => done.join()).toBe(expected);
  vi.restoreAllMocks();
});

import { type ComponentType, useState } from 'react';
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { customColors } from '#/core/appConfig/customColors';
import { customTemperatures } from '#/core/appConfig/customTemperatures';
import type { RGBColor } from '#/core/colors/colors';
import { ProductIds } from '#/core/productIds';
import { changeAndDraw } from '#/core/store/testing/changeAndDraw';
import { openTestControls } from '../testing/openTestControls';
import { Color, ColorControl, ColorGroup, ColorGroupControl } from './ColorControls';
import {
  ColorTemperature,
  ColorTemperatureControl,
  ColorTemperatureGroup,
  ColorTemperatureGroupControl,
} from './ColorTemperatureControls';
import type { GroupChanges } from './changeCounter';
import { getPresetBySlot } from './presetsSlice';

vi.mock('#/communication/cloud/socket/socket');

const green = customColors.find(({ id }) => id === 307)!;
const white = customTemperatures.find(({ kelvin }) => kelvin === 4000)!;
const single = { localDeviceId: 'a' };
const group = { deviceGroupId: 'g' };

/** A tab of a widget that was just opened. */
function Tab({ control: Control }: { control: ComponentType<GroupChanges> }) {
  const [counter, setCounter] = useState(1);
  return <Control {...{ counter, setCounter }} />;
}

const tapWheel = async () => {
  const wheel = page.getByRole('slider', { name: 'Color' }).element();
  const { left, top } = wheel.getBoundingClientRect();
  const place = { bubbles: true, clientX: left + 180, clientY: top + 120 };
  wheel.dispatchEvent(new MouseEvent('mousedown', { ...place, buttons: 1 }));
  wheel.dispatchEvent(new MouseEvent('mouseup', place));
};
const moveSlider = async () => {
  page.getByRole('slider').element().focus();
  await userEvent.keyboard('{End}');
};
const tapTile = () => page.getByRole('button').click();

const pink = { red: 255, green: 128, blue: 128 };
const lime = { red: 0, green: 255, blue: 0 };

test.each<
  [
    string,
    ComponentType<GroupChanges>,
    press: () => Promise<void>,
    value: object,
    mode: string,
    isGroup?: boolean,
  ]
>([
  ['the wheel', (changes) => <Color {...single} {...changes} />, tapWheel, { color: pink }, 'rgb'],
  [
    'a colour',
    (changes) => <ColorControl {...single} {...changes} color={green} />,
    tapTile,
    { color: lime },
    'rgb',
  ],
  [
    'the slider',
    (changes) => <ColorTemperature {...single} {...changes} />,
    moveSlider,
    { temperature: 6500 },
    'cct',
  ],
  [
    'a white',
    (changes) => <ColorTemperatureControl {...single} {...changes} temperature={white} />,
    tapTile,
    { temperature: 4000 },
    'cct',
  ],
  [
    "a group's wheel",
    (changes) => <ColorGroup {...group} {...changes} />,
    tapWheel,
    { color: pink },
    'rgb',
    true,
  ],
  [
    "a group's colour",
    (changes) => <ColorGroupControl {...group} {...changes} color={green} />,
    tapTile,
    { color: lime },
    'rgb',
    true,
  ],
  [
    "a group's slider",
    (changes) => <ColorTemperatureGroup {...group} {...changes} />,
    moveSlider,
    { temperature: 6500 },
    'cct',
    true,
  ],
  [
    "a group's white",
    (changes) => <ColorTemperatureGroupControl {...group} {...changes} temperature={white} />,
    tapTile,
    { temperature: 4000 },
    'cct',
    true,
  ],
])(
  '%s sets the mode with the first change, and ends a stored effect',
  async (_what, control, press, value, mode, isGroup) => {
    const home = openTestControls();
    for (const id of ['a', 'b'])
      home.addDevice(id, { mode: 'cmd', active_scene: '117', brightness: { percentage: 30 } });
    home.addGroup('g', ['a', 'b']);
    home.show(<Tab control={control} />);
    await expect
      .element(page.getByRole('img').or(page.getByRole('slider')).or(page.getByRole('button')).first())
      .toBeVisible();

    const options = isGroup ? {} : { transitionTime: 600 };
    const lamps = isGroup ? ['a', 'b'] : ['a'];
    const each = (message: object, how: object) =>
      lamps.map((id) => [id, { type: 'request', ...message }, how]);
    await press();
    expect(home.takeSent()).toEqual([
      ...each({ ...value, mode }, options),
      ...each({ active_scene: '0' }, {}),
    ]);
    expect(getPresetBySlot(0, mode as 'rgb')(home.store.getState())).toEqual({
      mode,
      ...value,
      brightness: { percentage: 30 },
    });
    await press();
    expect(home.takeSent()).toEqual(each(value, options));
  },
);

describe('the thumb of the wheel', () => {
  const wheel = page.getByRole('slider', { name: 'Color' });
  const isAt = (place: string) => expect.element(wheel).toHaveAttribute('aria-valuetext', place);
  const press = (keys: string) => {
    (wheel.element() as HTMLElement).focus();
    return userEvent.keyboard(keys);
  };

  test('follows changes from elsewhere, unless the user is holding it', async () => {
    const home = openTestControls();
    home.addDevice('a', { color: lime });
    home.show(<Color {...single} />);
    await isAt('green, 120°, 100 %');
    home.report('a', { color: pink });
    await isAt('red, 0°, 50 %');
    await press('{PageUp>}');
    await changeAndDraw(() => home.report('a', { color: lime }));
    await press('{PageUp}');
    await isAt('yellow, 60°, 50 %');
  });

  test('goes back to an earlier colour only if the lamp keeps it', async () => {
    // On a busy machine, the pauses between the keys would be long enough for the thumb to go back.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    onTestFinished(() => void vi.useRealTimers());
    const home = openTestControls();
    home.addDevice('a', { color: lime });
    home.show(<Color {...single} />);
    await isAt('green, 120°, 100 %');
    await press('{PageUp}{PageUp}');
    const [[, { color }]] = home.takeSent() as [[string, { color: RGBColor }]];
    await changeAndDraw(() => home.report('a', { color }));
    vi.advanceTimersByTime(1000);
    await press('{PageUp}');
    await isAt('blue, 210°, 100 %');
    await changeAndDraw(() => home.report('a', { color }));
    vi.advanceTimersByTime(2000);
    await isAt('green, 150°, 100 %');
  });

  test('stays where it is while the lamps of a group differ', async () => {
    const home = openTestControls();
    for (const id of ['a', 'b']) home.addDevice(id, { color: lime });
    home.addGroup('g', ['a', 'b']);
    home.show(<ColorGroup {...group} />);
    await isAt('green, 120°, 100 %');
    await changeAndDraw(() => home.report('a', { color: pink }));
    await press('{PageUp}');
    await isAt('green, 150°, 100 %');
  });
});

const { E27, G95 } = ProductIds;

test.each([
  ['lamps of both kinds', { [E27]: 3000, [G95]: 4000 }, [2700, 5000], 3500],
  ['vintage lamps', { [G95]: 2200 }, [2000, 5000], 2200],
  ['a lamp that has reported none', { [E27]: 4000, [ProductIds.E14]: undefined }, [2700, 6500], 3350],
])('shows the range and the mean white of %s', async (_what, lamps, [min, max], shown) => {
  const home = openTestControls();
  for (const [productId, temperature] of Object.entries(lamps))
    home.addDevice(productId, { mode: 'cct', ...(temperature && { temperature }) }, { productId });
  home.addGroup('g', Object.keys(lamps));
  home.show(<ColorTemperatureGroup {...group} />);
  const slider = page.getByRole('slider');
  await expect.element(slider).toHaveAttribute('aria-valuenow', `${shown}`);
  await expect.element(slider).toHaveAttribute('aria-valuemin', `${min}`);
  await expect.element(slider).toHaveAttribute('aria-valuemax', `${max}`);
});

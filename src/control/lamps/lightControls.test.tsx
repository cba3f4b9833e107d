import { type ReactNode, useState } from 'react';
import { beforeEach, describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { customColors } from '#/core/appConfig/customColors';
import { customTemperatures } from '#/core/appConfig/customTemperatures';
import { LampColorMode } from '#/devices/lampColorMode';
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
import { mouseOn } from './testing/gestures';

const lime = customColors.find(({ id }) => id === 307)!;
const neutralWhite = customTemperatures.find(({ kelvin }) => kelvin === 4000)!;

interface Case {
  /** The control for the lamp "left". */
  forLamp(changes: GroupChanges): ReactNode;
  /** The control for the group "both". */
  forGroup(changes: GroupChanges): ReactNode;
  use(): Promise<void>;
  /** What the control changes. */
  value: object;
  mode: LampColorMode;
}

describe.each<[string, Case]>([
  [
    'the colour wheel',
    {
      forLamp: (changes) => <Color localDeviceId="left" {...changes} />,
      forGroup: (changes) => <ColorGroup deviceGroupId="both" {...changes} />,
      use: tapPinkOnWheel,
      value: { color: { red: 255, green: 128, blue: 128 } },
      mode: LampColorMode.RGB,
    },
  ],
  [
    'the tile of a colour',
    {
      forLamp: (changes) => <ColorControl localDeviceId="left" color={lime} {...changes} />,
      forGroup: (changes) => <ColorGroupControl deviceGroupId="both" color={lime} {...changes} />,
      use: () => page.getByRole('button').click(),
      value: { color: { red: 0, green: 255, blue: 0 } },
      mode: LampColorMode.RGB,
    },
  ],
  [
    'the slider for whites',
    {
      forLamp: (changes) => <ColorTemperature localDeviceId="left" {...changes} />,
      forGroup: (changes) => <ColorTemperatureGroup deviceGroupId="both" {...changes} />,
      use: moveSliderToEnd,
      value: { temperature: 6500 },
      mode: LampColorMode.CCT,
    },
  ],
  [
    'the tile of a white',
    {
      forLamp: (changes) => (
        <ColorTemperatureControl localDeviceId="left" temperature={neutralWhite} {...changes} />
      ),
      forGroup: (changes) => (
        <ColorTemperatureGroupControl deviceGroupId="both" temperature={neutralWhite} {...changes} />
      ),
      use: () => page.getByRole('button').click(),
      value: { temperature: 4000 },
      mode: LampColorMode.CCT,
    },
  ],
])('%s', (_, { forLamp, forGroup, use, value, mode }) => {
  const fade = { transitionTime: 600 };
  let home: ReturnType<typeof openTestControls>;
  beforeEach(() => {
    home = openTestControls();
    const playingScene = { mode: 'cmd', active_scene: '117', brightness: { percentage: 30 } };
    home.addDevice('left', playingScene);
    home.addDevice('right', playingScene);
    home.addGroup('both', ['left', 'right']);
  });

  it('also sets the lamp’s mode with the first change, and ends its scene', async () => {
    await show(forLamp);

    await use();
    expect(home.takeSent()).toEqual([
      ['left', { type: 'request', ...value, mode }, fade],
      ['left', { type: 'request', active_scene: '0' }, {}],
    ]);

    await use();
    expect(home.takeSent()).toEqual([['left', { type: 'request', ...value }, fade]]);
  });

  it('does the same with all lamps of a group', async () => {
    await show(forGroup);

    await use();
    expect(home.takeSent()).toEqual([
      ['left', { type: 'request', ...value, mode }, {}],
      ['right', { type: 'request', ...value, mode }, {}],
      ['left', { type: 'request', active_scene: '0' }, {}],
      ['right', { type: 'request', active_scene: '0' }, {}],
    ]);

    await use();
    expect(home.takeSent()).toEqual([
      ['left', { type: 'request', ...value }, {}],
      ['right', { type: 'request', ...value }, {}],
    ]);
  });

  it.each([
    ['a lamp', forLamp],
    ['a group', forGroup],
  ])('saves the light of %s in its preset', async (_, control) => {
    await show(control);
    await use();
    expect(getPresetBySlot(0, mode)(home.store.getState())).toEqual({
      mode,
      ...value,
      brightness: { percentage: 30 },
    });
  });

  async function show(control: (changes: GroupChanges) => ReactNode): Promise<void> {
    home.show(<Tab control={control} />);
    await expect.element(page.getByRole('slider').or(page.getByRole('button')).first()).toBeVisible();
  }
});

/** The tab of a widget that was just opened. It counts the changes. */
function Tab({ control }: { control(changes: GroupChanges): ReactNode }) {
  const [counter, setCounter] = useState(1);
  return control({ counter, setCounter });
}

async function tapPinkOnWheel(): Promise<void> {
  const mouse = mouseOn(page.getByRole('slider', { name: 'Color' }));
  mouse.press(180, 120);
  mouse.release(180, 120);
}

async function moveSliderToEnd(): Promise<void> {
  (page.getByRole('slider').element() as HTMLElement).focus();
  await userEvent.keyboard('{End}');
}

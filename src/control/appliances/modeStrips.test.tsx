import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import type { DeviceState } from '#/communication/messages/deviceState';
import { ProductIds } from '#/core/productIds';
import { openTestControls } from '../testing/openTestControls';
import { AirPuvraGroupModeSelection } from './AirPuvraGroupModeSelection';
import { AirPuvraModeSelection } from './AirPuvraModeSelection';

const modeButton = (name: string) => page.getByRole('button', { name });
const getHighlighted = () =>
  [...document.querySelectorAll('[aria-pressed=true]')].map((button) => button.getAttribute('aria-label'));

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
});
const addPurifier = (id: string, state: DeviceState) =>
  home.addDevice(id, state, { productId: ProductIds.AIR_PUVRA });

describe('the modes of an air purifier', () => {
  const show = async (state: DeviceState) => {
    addPurifier('purifier', state);
    home.show(<AirPuvraModeSelection localDeviceId="purifier" />);
    await expect.element(modeButton('Pet mode')).toBeVisible();
  };

  it.each<[string, { state: DeviceState; highlighted: string[] }]>([
    ['the fan level', { state: { status: 'on', run_mode: 0, p_level: 3 }, highlighted: ['Storm mode'] }],
    [
      'the fan level if no run mode is reported',
      { state: { status: 'on', p_level: 2 }, highlighted: ['Gust mode'] },
    ],
    [
      'the run mode, not the fan level',
      { state: { status: 'on', run_mode: 1, p_level: 2 }, highlighted: ['Smart mode'] },
    ],
    ['nothing while the purifier is off', { state: { status: 'off', run_mode: 1 }, highlighted: [] }],
    ['nothing while its status is unknown', { state: { run_mode: 1 }, highlighted: [] }],
  ])('highlight %s', async (_, { state, highlighted }) => {
    await show(state);
    expect(getHighlighted()).toEqual(highlighted);
  });

  const on = { status: 'on', run_mode: 1 };
  const off = { status: 'off', run_mode: 1 };
  it.each<[string, { state: DeviceState; press: string; sent: DeviceState }]>([
    ['set a fan level', { state: on, press: 'Breeze mode', sent: { run_mode: 0, p_level: 1 } }],
    ['set a run mode', { state: on, press: 'Smart mode', sent: { run_mode: 1 } }],
    ['run for 20 minutes with pets', { state: on, press: 'Pet mode', sent: { run_mode: 3, pet_tm: 20 } }],
    [
      'run for the chosen time with pets',
      { state: { ...on, pet_tm: 45 }, press: 'Pet mode', sent: { run_mode: 3, pet_tm: 45 } },
    ],
    [
      'also switch the purifier on for a run mode',
      { state: off, press: 'Sleep mode', sent: { status: 'on', run_mode: 2 } },
    ],
    [
      'also switch the purifier on for a fan level',
      { state: off, press: 'Gust mode', sent: { status: 'on', run_mode: 0, p_level: 2 } },
    ],
  ])('%s', async (_, { state, press, sent }) => {
    await show(state);
    await modeButton(press).click();
    expect(home.takeSent()).toEqual([['purifier', { type: 'request', ...sent }, expect.anything()]]);
  });

  it('send nothing while it is unknown whether the purifier is on', async () => {
    await show({ run_mode: 1 });
    await modeButton('Sleep mode').click({ force: true });
    expect(home.takeSent()).toEqual([]);
  });

  it('are disabled and not highlighted while the purifier is out of reach', async () => {
    await show({ status: 'on', run_mode: 2 });
    expect(getHighlighted()).toEqual(['Sleep mode']);
    await expect.element(modeButton('Pet mode')).toBeEnabled();

    home.connect('purifier', { status: 'unreachable' });

    await expect.poll(getHighlighted).toEqual([]);
    await expect.element(modeButton('Pet mode')).toBeDisabled();
  });
});

describe('the modes of a group', () => {
  const smart = { status: 'on', run_mode: 1, p_level: 2 };
  const gustForBoth = [
    ['first', { type: 'request', run_mode: 0, p_level: 2 }, expect.anything()],
    ['second', { type: 'request', run_mode: 0, p_level: 2 }, expect.anything()],
  ];
  const show = async (first: DeviceState, second: DeviceState) => {
    addPurifier('first', first);
    addPurifier('second', second);
    home.addGroup('group', ['first', 'second']);
    home.show(<AirPuvraGroupModeSelection group={{ id: 'group' }} />);
    await expect.element(modeButton('Pet mode')).toBeVisible();
  };

  it('highlight the common mode, and set a new one for all purifiers', async () => {
    await show(smart, smart);
    expect(getHighlighted()).toEqual(['Smart mode']);

    await modeButton('Gust mode').click();
    expect(home.takeSent()).toEqual(gustForBoth);
  });

  it('highlight nothing if only one purifier uses the common fan level', async () => {
    await show(smart, { ...smart, run_mode: 0 });
    expect(getHighlighted()).toEqual([]);

    await modeButton('Gust mode').click();
    expect(home.takeSent()).toEqual(gustForBoth);
  });

  it('highlight and send nothing if only one purifier is on', async () => {
    await show(smart, { ...smart, status: 'off' });
    expect(getHighlighted()).toEqual([]);

    await modeButton('Gust mode').click({ force: true });
    expect(home.takeSent()).toEqual([]);
  });
});

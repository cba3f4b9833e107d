import { Profiler, type ReactNode } from 'react';
import { useSelector } from 'react-redux';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { DeviceClient } from '#/communication/clients/deviceClient';
import { cloudService } from '#/communication/cloud/api/cloudService';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { getEntity } from '#/control/groups/groupMembers';
import { openTestControls } from '#/control/testing/openTestControls';
import { accountActions } from '#/core/account/accountSlice';
import { customColors } from '#/core/appConfig/customColors';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { registerScreens } from '#/core/navigation/screenNames';
import { ProductIds } from '#/core/productIds';
import { getDeviceGroupById } from '#/devices/deviceGroupsSlice';
import { airPuvraScenarios, getCurrentTimestamp } from '#/devices/effects/airPuvraScenarios';
import { effectActions, getEffectById } from '#/devices/effects/effectsSlice';
import { createDebounce } from '../../lamps/effectStart';
import { useLamp, useLampGroup } from '../../lamps/Lamp';
import { AirPUvraGroupProvider, AirPuvraProvider } from '../airPuvraContext';
import { AirPuvraGroupPowerPanel, AirPuvraPowerPanel } from './PowerPanel';
import { AirPuvraScenarioControl } from './ScenarioTile';
import { ScenesTab } from './ScenesTab';
import { useScenarioPlayer } from './useScenarioPlayer';

vi.mock('#/communication/cloud/socket/socket');
vi.mock('#/core/navigation/navigation', { spy: true });

const BABY = 204;
const running = { status: 'on', mode: 'scenario', active_scene: `${BABY}`, aqi: 0, aqi_num: 12 };

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  home = openTestControls();
  home.store.dispatch(effectActions.setEffects(airPuvraScenarios));
  for (const id of ['one', 'two']) home.addDevice(id, running, { productId: ProductIds.AIR_PUVRA });
});

const stored = () => getEffectById(BABY)(home.store.getState());
const end = () => stored()?.running_until;
const setEnd = (running_until: number) =>
  home.store.dispatch(effectActions.updateEffect({ id: BABY, running_until }));

/** How often each `Counted` component has been rendered, by name. */
const renderCounts: Record<string, number> = {};
const Counted = ({ name, children }: { name: string; children: ReactNode }) => (
  <Profiler id={name} onRender={() => (renderCounts[name] = (renderCounts[name] ?? 0) + 1)}>
    {children}
  </Profiler>
);

function Scenes({ localDeviceId }: { localDeviceId: string }) {
  const player = useScenarioPlayer(localDeviceId);
  return (
    <ScenesTab
      row={(scenario) => (
        <Counted key={scenario.id} name={scenario.label}>
          <AirPuvraScenarioControl {...{ localDeviceId, scenario, player }} />
        </Counted>
      )}
    />
  );
}

const Panel = ({ localDeviceId }: { localDeviceId: string }) => (
  <AirPuvraProvider entity={{ ...home.store.getState().devices[localDeviceId]!, localDeviceId }}>
    <AirPuvraPowerPanel />
  </AirPuvraProvider>
);

test('a countdown renders only its own row and panel every second', async () => {
  setEnd(getCurrentTimestamp() + 600);
  home.show(
    <>
      <Counted name="panel">
        <Panel localDeviceId="one" />
      </Counted>
      <Scenes localDeviceId="one" />
    </>,
  );
  await expect.element(page.getByText(/^09:\d\d min\.$/)).toBeVisible();
  for (const name of Object.keys(renderCounts)) renderCounts[name] = 0;
  await expect.poll(() => Math.min(renderCounts.baby!, renderCounts.panel!)).toBeGreaterThanOrEqual(2);
  const { baby: _baby, panel: _panel, ...others } = renderCounts;
  expect(Object.values(others)).toEqual([0, 0, 0, 0, 0]);
});

test('pressing the time of a scenario opens its editor, running or not', async () => {
  registerScreens({ [ModalRoute.EDIT_AIR_PUVRA_SCENE]: true });
  home.show(<Scenes localDeviceId="one" />);
  for (const time of ['45 min.', /^59:\d\d min\.$/])
    await userEvent.click(page.getByText(time), { force: true }); // the press goes through the text to the row
  expect(vi.mocked(navigate).mock.calls.map(([, params]) => params)).toEqual([
    expect.objectContaining({ scenarioId: 202 }),
    expect.objectContaining({ scenarioId: BABY }),
  ]);
});

test.each([
  ['no end', 0],
  ['the end of an earlier run', -60],
])(
  'a scenario that was started by a routine counts down its full duration, with %s stored',
  async (_, ahead) => {
    setEnd(ahead && getCurrentTimestamp() + ahead);
    home.show(<Panel localDeviceId="one" />);
    await expect.element(page.getByText(/^59:\d\d min\. remaining$/)).toBeVisible();
    // The end is now stored, so later countdowns use the same one.
    await expect.poll(() => Math.abs(end()! - getCurrentTimestamp() - 3600)).toBeLessThan(100);
  },
);

test('a running scenario keeps its end when its duration is shortened', async () => {
  const until = getCurrentTimestamp() + 7200;
  setEnd(until);
  home.show(<Panel localDeviceId="one" />);
  await expect.element(page.getByText(/^119:\d\d min\. remaining$/)).toBeVisible();
  expect(end()).toBe(until);
});

test('a phone that has just woken up uses the end and icon that another phone has stored', async () => {
  const until = getCurrentTimestamp() + 600;
  const cloudScenarios = airPuvraScenarios.map((each) =>
    each.id === BABY ? { ...each, icon: 'scene_smell', running_until: until } : each,
  );
  vi.mocked(cloudService.getEffects).mockResolvedValue(cloudScenarios);
  home.store.dispatch(accountActions.setAccountToken('token'));
  home.report('two', { active_scene: '' });
  home.show(<Panel localDeviceId="one" />);
  await expect.element(page.getByText(/^09:\d\d min\. remaining$/)).toBeVisible();
  expect(end()).toBe(until);
  home.report('one', { mode: 'general', active_scene: '' });
  await expect.poll(stored).toMatchObject({ icon: 'scene_smell', running_until: 0 });
});

test('a scenario that was stopped early restarts with its full duration', async () => {
  setEnd(getCurrentTimestamp() + 600);
  home.report('two', { active_scene: '' });
  home.show(<Panel localDeviceId="one" />);
  await expect.element(page.getByText(/^09:\d\d min\. remaining$/)).toBeVisible();
  home.report('one', { mode: 'general', active_scene: '' });
  await expect.poll(end).toBe(0);
  home.report('one', running);
  await expect.element(page.getByText(/^59:\d\d min\. remaining$/)).toBeVisible();
});

test('a scenario that ended while the app was closed stays running until the purifier reports the end', async () => {
  setEnd(getCurrentTimestamp() - 60);
  home.report('two', { active_scene: '' });
  home.show(<Scenes localDeviceId="one" />);
  await expect.element(page.getByRole('button', { name: 'stop Baby' })).toBeVisible();
  home.report('one', { active_scene: '' });
  await expect.element(page.getByRole('button', { name: 'play Baby' })).toBeVisible();
  await expect.poll(end).toBe(0);
});

test('a new start replaces the stored end, which is kept while another purifier still runs the scenario', async () => {
  const storedEnd = getCurrentTimestamp() + 600;
  setEnd(storedEnd);
  home.report('two', { mode: 'general', active_scene: '' });
  home.show(<Scenes localDeviceId="two" />);
  await page.getByRole('button', { name: 'play Baby' }).click();
  await expect.poll(end).toBeGreaterThan(storedEnd + 2900);
  home.report('two', running);
  await expect.element(page.getByRole('button', { name: 'stop Baby' })).toBeVisible();
  home.report('two', { mode: 'general', active_scene: '' });
  await expect.element(page.getByRole('button', { name: 'play Baby' })).toBeVisible();
  expect(end()).toBeGreaterThan(storedEnd + 2900);
});

test('the answer of a purifier does not restart a countdown that is already running', async () => {
  home.report('one', { mode: 'general', active_scene: '' });
  const { client } = useConnectionStore.getState().getConnection('one')!;
  const [onSuccess, request] = [vi.fn<DeviceClient['onSuccess']>(), vi.fn(async () => {})];
  home.connect('one', { client: { ...client!, onSuccess, request } });
  home.show(<Scenes localDeviceId="one" />);
  await page.getByRole('button', { name: 'play Baby' }).click();
  await expect.poll(() => onSuccess.mock.calls.length).toBe(1);
  const storedEnd = getCurrentTimestamp() + 3630;
  setEnd(storedEnd);
  onSuccess.mock.lastCall![0]();
  await expect.poll(() => request.mock.calls.length).toBeGreaterThan(0);
  expect(end()).toBe(storedEnd);
});

test('showing the scenes before the purifier reports that a scenario is running keeps its stored end', async () => {
  const storedEnd = getCurrentTimestamp() + 600;
  setEnd(storedEnd);
  for (const id of ['one', 'two']) home.report(id, { mode: 'general', active_scene: '' });
  home.show(<Scenes localDeviceId="one" />);
  await expect.element(page.getByRole('button', { name: 'play Baby' })).toBeVisible();
  home.report('one', running);
  await expect.element(page.getByText(/^09:\d\d min\.$/)).toBeVisible();
  expect(end()).toBe(storedEnd);
});

test('a group shows a mode only if all its purifiers are in it', async () => {
  home.addGroup('both', ['one', 'two']);
  for (const id of ['one', 'two']) home.report(id, { mode: 'general', run_mode: 0, p_level: 2 });
  home.show(
    <AirPUvraGroupProvider entity={getDeviceGroupById('both')(home.store.getState())!}>
      <AirPuvraGroupPowerPanel />
    </AirPUvraGroupProvider>,
  );
  await expect.element(page.getByText('Gust mode')).toBeVisible();
  home.report('two', { run_mode: 1 });
  await expect.element(page.getByText('both')).toBeVisible();
});

const color = customColors.find(({ id }) => id === 307)!;
const debounce = createDebounce();

function Light({ localDeviceId }: { localDeviceId: string }) {
  return useLamp(home.store.getState().devices[localDeviceId]!, debounce).color(color);
}

function GroupLight({ id }: { id: string }) {
  return useLampGroup(useSelector(getEntity(id))!, debounce).color(color);
}

test.each([
  ['one purifier', ['one'], () => <Light localDeviceId="one" />],
  ['a group', ['one', 'two'], () => <GroupLight id="both" />],
])('a new light colour for %s does not change its scenario or mode', async (_whose, ids, LightOf) => {
  home.addGroup('both', ['one', 'two']);
  home.show(<LightOf />);
  await page.getByRole('button').click();
  const color = { red: 0, green: 255, blue: 0 };
  expect(home.takeSent().map(([to, message]) => [to, message])).toEqual(
    ids.map((id) => [id, { type: 'request', color }]),
  );
});

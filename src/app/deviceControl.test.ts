import { join } from 'node:path';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import type { GroupState } from '#/communication/cloud/api/cloudService';
import { lampTask, wakeup } from '#/control/testing/schedules';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import { startTestApp, type TestApp } from './testing/startTestApp';

let home: TestHome;
let app: TestApp;
let control: Awaited<ReturnType<typeof loadControl>>;

/** Imports the functions that screens use, from the modules of the latest test app. */
const loadControl = async () => ({
  ...(await import('#/control/deviceOperations')),
  ...(await import('#/control/groups/writeToGroup')),
  ...(await import('#/control/routines/routineState')),
  ...(await import('#/control/routines/timerState')),
  ...(await import('#/control/routines/checkRoutines')),
  ...(await import('#/communication/cloud/sync/settingsSyncSlice')),
  ...(await import('#/devices/schedules/routinesSlice')),
  ...(await import('#/devices/schedules/timersSlice')),
  ...(await import('#/schedules/timers/runTimer')),
});

async function openApp(): Promise<void> {
  const { url } = home.cloud;
  app = await startTestApp({ cloudUrl: url, homeUrl: home.controlUrl, folder: join(home.folder, 'phone') });
  Object.assign(app.connectionTimeouts, { returnCheck: 1000, call: 300, callAfterReturn: 300 });
  control = await loadControl();
}

beforeAll(async () => {
  home = await startTestHome();
  await openApp();
  await app.logIn(home.cloud.demoAccount);
  app.connectDevices();
});
afterAll(async () => {
  await app.close();
  await home.close();
});

const eventually = vi.waitFor<void>;
const untilOnRoute = (name: string, route: string) =>
  eventually(() => {
    const { type, status } = app.connectionOf(home.device(name).deviceId) ?? {};
    expect(`${type} ${status}`).toBe(route);
  });

const slotsOf = (name: string) =>
  Object.fromEntries(home.device(name).slots.map(({ id, commands }) => [id, commands]));

it('switches a group with one request if any of its lamps is reached through the cloud', async () => {
  const { devices } = home.household.deviceGroups.find(({ name }) => name === 'Evening light')!;
  const lamps = ['Kitchen lamp', 'Sofa lamp', 'Bedside lamp'].map(home.device);
  for (const { name } of lamps) await untilOnRoute(name, 'local connected');
  const [far] = lamps;
  // The app only doubts a link that has been silent for a while.
  await eventually(() => expect(app.connectionOf(far!.deviceId)?.client?.isSilent).toBe(true));
  far!.atHome.faults.freeze();
  far!.change({ brightness: { percentage: 10 } });
  await untilOnRoute(far!.name, 'cloud connected');

  const { accountToken } = app.store.getState().account;
  const routes = {
    ...control.deviceOperations,
    setDeviceGroupState: (states: GroupState[]) => app.cloudService.setDeviceGroupState(accountToken, states),
    publishState: () => {},
  };
  control.writeToGroup(devices, 'status', 'on', undefined, {}, routes);
  await eventually(() => expect(lamps.map(({ state }) => state.status)).toEqual(['on', 'on', 'on']));
  const requests = home.cloud.journal.list('POST /device/group/state');
  expect(requests.map(({ body }) => (body as GroupState[]).length)).toEqual([3]);
  for (const { journal } of lamps) {
    const writes = journal.list('request').filter(({ body }) => 'status' in (body as object));
    expect(writes.map(({ via }) => via)).toEqual(['cloud']);
  }
  far!.atHome.faults.thaw();
});

it.each([
  ['local', false],
  ['cloud', false],
  ['local', true],
  ['cloud', true],
])('a vacuum stops when the button is released, over a %s link (cloud echoes: %s)', async (route, echo) => {
  const vacuum = home.device('Robot vacuum');
  home.cloud.faults.add({ what: 'publishState', echo });
  const [standby, moving] = [2, 3];
  const write = (key: string, value: unknown) => void control.setValue(vacuum.deviceId, key, value);
  const expectStatus = (status: number) => eventually(() => expect(vacuum.state.workingstatus).toBe(status));
  await untilOnRoute(vacuum.name, 'local connected');
  if (route === 'cloud') {
    await vacuum.atHome.unplug();
    control.fetchState(vacuum.deviceId);
    await untilOnRoute(vacuum.name, 'cloud connected');
  }
  const { faults } = route === 'cloud' ? vacuum : vacuum.atHome;
  vacuum.change({ workingstatus: 0 });

  faults.add({ what: 'request', delay: 300, times: 1 });
  write('direction', 1);
  write('cleaning', 'off');
  await expectStatus(standby);

  write('direction', 1);
  await expectStatus(moving);
  faults.add({ what: 'request', status: 500, times: 1 });
  write('cleaning', 'off');
  await expectStatus(standby);
  await vacuum.atHome.plugIn();
  home.cloud.faults.clear();
});

it('a routine created while its lamp and the settings are out of reach is stored on the lamp once it is back', async () => {
  home.cloud.faults.add({ what: '* /settings', status: 503 });
  const name = 'Bedside lamp';
  const routine = wakeup([home.device(name).deviceId]);
  await untilOnRoute(name, 'local connected');
  await home.device(name).unplug();
  await untilOnRoute(name, 'cloud offline');
  app.store.dispatch(control.routineActions.addRoutine(routine));
  control.routineState.addRoutineToAllDevices(routine, []);
  await home.device(name).plugIn();
  await eventually(() =>
    expect(slotsOf(name)).toEqual({ 201: 'C 30 6 * * 0,1,2,3,4;s 1;gbr 127 500;p 500;' }),
  );
  home.cloud.faults.clear();
});

it('a phone that starts while the cloud is down removes nothing that others have stored on a lamp', async () => {
  const lamp = home.device('Dining lamp');
  const tea = { id: 5, name: 'Tea', duration: 300_000, tasks: [lampTask([lamp.deviceId])] };
  await untilOnRoute(lamp.name, 'local connected');
  await control.timerState.addTimerToDevice(tea);
  for (const id of ['210', '250'])
    await control.sendCommand(lamp.deviceId, 'routine', { action: 'put', id, commands: 's 1;' });
  await app.close();
  const account = home.cloud.data.value.accounts.find(({ email }) => email === home.cloud.demoAccount.email)!;
  account.settings.routines.push(wakeup([lamp.deviceId], { id: 210 }));
  account.settings.timers.push({
    ...tea,
    runningUntil: Date.now() + tea.duration,
    savedDevices: [lamp.deviceId],
  });

  home.cloud.faults.add({ what: 'GET /settings', status: 503 });
  await openApp();
  app.connectionTimeouts.settling = 500;
  app.connectDevices();
  await untilOnRoute(lamp.name, 'local connected');
  const { accountToken } = app.store.getState().account;
  const { sendBatchCommand } = app.cloudService;
  void control.checkRoutines(
    (commands) => sendBatchCommand(accountToken, commands),
    new AbortController().signal,
  );
  await new Promise((resolve) => setTimeout(resolve, 2000));
  expect(Object.keys(slotsOf(lamp.name))).toEqual(['5', '210', '250']);
  home.cloud.faults.clear();
  await vi.waitFor(() => expect(Object.keys(slotsOf(lamp.name))).toEqual(['5', '210']));

  expect(lamp.state.status).toBe('off');
  home.clock.advance(tea.duration);
  expect(lamp.state.status).toBe('on');
});

it('a timer that was stopped and deleted while its lamp was unplugged no longer switches it', async () => {
  const lamp = home.device('Dining lamp');
  const eggs = { id: 6, name: 'Eggs', duration: 300_000, tasks: [lampTask([lamp.deviceId])] };
  await untilOnRoute(lamp.name, 'local connected');
  app.store.dispatch(control.timerActions.addTimer(eggs));
  await control.startTimer(eggs);
  expect(slotsOf(lamp.name)).toHaveProperty('6');
  await lamp.unplug();
  await untilOnRoute(lamp.name, 'cloud offline');
  await control.stopTimer(app.store.getState().timers[6]!);
  app.store.dispatch(control.timerActions.deleteTimer(6));
  await app.close();
  await openApp();
  app.connectDevices();
  await lamp.plugIn();
  await vi.waitFor(() => expect(slotsOf(lamp.name)).not.toHaveProperty('6'));
});

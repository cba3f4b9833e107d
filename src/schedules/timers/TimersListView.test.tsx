import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { homeSync } from '#/communication/cloud/sync/sharedLists';
import { timerCommands } from '#/control/routines/timerCommands';
import { openTestControls } from '#/control/testing/openTestControls';
import { createTeaTimer } from '#/control/testing/schedules';
import { getOpenScreen, showScreens } from '#/control/testing/showScreens';
import { updateCloudTime } from '#/core/cloudTime';
import { navigationRef } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { createDeferred } from '#/core/testing/createDeferred';
import { timerActions } from '#/devices/schedules/timersSlice';
import { button } from '#/ui/testing/button';
import { TimersListView } from './TimersListView';

// A timer counts down on its devices. The app only stores when it will end (`runningUntil`) and which devices run it
// (`savedDevices`).

const NOON = Date.parse('2026-06-01T12:00Z');
const MINUTE = 60_000;
const LAMPS = ['lamp', 'other lamp'];
const tea = createTeaTimer(LAMPS); // takes five minutes

let home: ReturnType<typeof openTestControls>;
const getStored = () => home.store.getState().timers[tea.id];

beforeEach(async () => {
  home = openTestControls();
  vi.setSystemTime(NOON); // the clock stands still, but `setTimeout` still works
  receiveCloudTime(NOON);
  for (const lamp of LAMPS) home.addDevice(lamp, {});
  await showScreens(home, { Timers: <TimersListView />, [ModalRoute.EDIT_TIMER]: null });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('a press on a timer opens its form', async () => {
  home.store.dispatch(timerActions.updateTimer({ ...tea, id: 6, name: 'Eggs' }));
  home.store.dispatch(timerActions.updateTimer(tea));

  await userEvent.click(button('Tea'));

  await expect.poll(getOpenScreen).toBe(ModalRoute.EDIT_TIMER);
  expect(navigationRef.getCurrentRoute()?.params).toMatchObject({ timerId: tea.id });
});

it('a timer that the user starts shows the time left, and stores the devices that run it', async () => {
  home.store.dispatch(timerActions.updateTimer(tea));
  await expect.element(page.getByText('5 min.', { exact: true })).toBeVisible(); // its duration

  await userEvent.click(button('Start'));
  await expect.element(button('Stop')).toBeEnabled();
  vi.setSystemTime(NOON + MINUTE);

  await expect.element(page.getByText('4 min.')).toBeVisible();
  expect(getStored()).toEqual({ ...tea, runningUntil: NOON + 5 * MINUTE, savedDevices: LAMPS });
});

it.each([
  ['no device can be reached', { start: async () => [], message: 'Not reachable' }],
  [
    'a device has no more space for it',
    { start: () => Promise.reject('No routine slots left'), message: /^Some of the devices in this timer/ },
  ],
])('a timer doesn’t start if %s', async (_, { start, message }) => {
  vi.spyOn(timerCommands, 'addTimerToDevice').mockImplementation(start);
  home.store.dispatch(timerActions.updateTimer(tea));

  await userEvent.click(button('Start'));

  await expect.element(page.getByRole('alertdialog', { name: 'Saving Timer Failed' })).toBeVisible();
  await expect.element(page.getByText(message)).toBeVisible();
  await userEvent.click(button('OK'));
  await expect.element(button('Start')).toBeEnabled();
  expect(getStored()).toEqual(tea);
});

it('a timer that another phone removes while it is starting is deleted from its lamp again', async () => {
  home.store.dispatch(timerActions.updateTimer(createTeaTimer(['lamp'])));
  home.onNextMessage(() => home.store.dispatch(timerActions.deleteTimer(tea.id)));

  await userEvent.click(button('Start'));

  const deletion = { to: 'lamp', type: 'routine', action: 'delete', id: '5' };
  await expect.poll(home.takeSent).toContainEqual(deletion);
});

describe('a running timer', () => {
  const runningTea = { ...tea, runningUntil: NOON + 5 * MINUTE, savedDevices: LAMPS };

  it('is deleted from its devices when the user stops it', async () => {
    home.store.dispatch(timerActions.updateTimer(runningTea));

    await userEvent.click(button('Stop'));

    await expect.poll(getStored).toEqual({ ...tea, runningUntil: 0, savedDevices: [] });
    expect(home.takeSent()).toEqual([
      { to: 'lamp', type: 'routine', action: 'delete', id: '5' },
      { to: 'other lamp', type: 'routine', action: 'delete', id: '5' },
    ]);
  });

  it('will be deleted later from a device that is out of reach when the user stops it', async () => {
    home.store.dispatch(timerActions.updateTimer(runningTea));
    home.setConnection('other lamp', { status: 'unreachable' });

    await userEvent.click(button('Stop'));

    await expect.poll(getStored).toEqual({ ...tea, runningUntil: 0, savedDevices: ['other lamp'] });
    expect(home.takeSent()).toEqual([{ to: 'lamp', type: 'routine', action: 'delete', id: '5' }]);
    expect(home.store.getState().devices['other lamp']?.routinesRequireUpdate).toEqual([5]);
  });

  it('keeps the time that it has left if the user shortens its duration', async () => {
    const threeHours = { ...tea, duration: 180 * MINUTE, runningUntil: NOON + 180 * MINUTE };
    home.store.dispatch(timerActions.updateTimer(threeHours));
    await expect.element(page.getByText('180 min.')).toBeVisible();

    home.store.dispatch(timerActions.updateTimer({ ...threeHours, name: 'Quick tea', duration: 5 * MINUTE }));

    await expect.element(page.getByText('Quick tea')).toBeVisible();
    await expect.element(page.getByText('180 min.')).toBeVisible();
  });

  it('goes on if it only seems to have ended, because the phone’s clock is fast', async () => {
    // The app waits for the cloud before it stores the end of a timer. Each response shows the cloud’s time.
    const response = createDeferred();
    vi.spyOn(homeSync, 'untilRead').mockReturnValue(response.promise);
    const seeminglyEnded = { ...tea, runningUntil: NOON };
    home.store.dispatch(timerActions.updateTimer(seeminglyEnded));
    await expect.element(button('Start')).toBeVisible();
    await expect.element(page.getByText('5 min.', { exact: true })).toBeVisible(); // for the next start

    receiveCloudTime(NOON - 2 * MINUTE);
    response.resolve();

    await expect.element(button('Stop')).toBeVisible();
    await expect.element(page.getByText('1 min., 59 sec.')).toBeVisible(); // the cloud's time has whole seconds
    expect(getStored()).toEqual(seeminglyEnded);
  });
});

/** Receives a response of the cloud, which shows what time it is there. */
function receiveCloudTime(time: number) {
  updateCloudTime(new Date(time).toUTCString(), Date.now());
}

import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { createWakeupRoutine, wakeupRoutineCommands } from '#/control/testing/schedules';
import { deviceActions } from '#/devices/devicesSlice';
import { routineActions } from '#/devices/schedules/routinesSlice';
import { RoutineListView } from './RoutineListView';

const routine = createWakeupRoutine(['lamp'], { id: 201, hour: 6, minute: 30 });

let home: ReturnType<typeof openTestControls>;

beforeEach(() => {
  home = openTestControls();
  home.addDevice('lamp', {});
  home.show(<RoutineListView />);
});

describe('on a narrow phone, the list has enough space for', () => {
  const { innerWidth, innerHeight } = window;
  beforeEach(() => page.viewport(320, 640));
  afterEach(() => page.viewport(innerWidth, innerHeight));

  const [MO, TU, WE, TH, FR, SA, SU] = [1, 2, 3, 4, 5, 6, 7] as const;
  it.each([
    ['Weekend 06:30', [SU, SA]],
    ['Weekdays 06:30', [FR, MO, TU, WE, TH]],
    ['Mo, We 06:30', [WE, MO]],
    ['Every day 06:30', [MO, TU, WE, TH, FR, SA, SU]],
    ['Mo, Tu, We, Th, Sa, Su 06:30', [MO, TU, WE, TH, SA, SU]],
  ])('"%s"', async (text, dayOfWeek) => {
    home.store.dispatch(routineActions.addRoutine({ ...routine, dayOfWeek }));

    const daysAndTime = page.getByText(text);
    await expect.element(daysAndTime).toBeVisible();
    const { scrollWidth, clientWidth } = daysAndTime.element();
    expect(scrollWidth).toBeLessThanOrEqual(clientWidth);
  });
});

describe('the switch of a routine', () => {
  const isEnabled = () => home.store.getState().routines[routine.id]?.isEnabled;

  it('deletes the routine from its devices when it is switched off', async () => {
    home.store.dispatch(routineActions.addRoutine({ ...routine, isEnabled: true }));
    await userEvent.click(page.getByRole('switch'));
    expect(isEnabled()).toBe(false);
    expect(home.takeSent()).toContainEqual({ to: 'lamp', type: 'routine', action: 'delete', id: '201' });
  });

  it('stores the routine on its devices when it is switched on', async () => {
    const lampWithLocalTime = { localDeviceId: 'lamp', hardwareRevision: '3' }; // older ones get the time in UTC
    home.store.dispatch(deviceActions.updateDeviceWithoutSync(lampWithLocalTime));
    home.store.dispatch(routineActions.addRoutine({ ...routine, isEnabled: false }));
    await userEvent.click(page.getByRole('switch'));
    expect(isEnabled()).toBe(true);
    expect(home.takeSent()).toContainEqual(
      expect.objectContaining({ to: 'lamp', action: 'put', id: '201', commands: wakeupRoutineCommands() }),
    );
  });
});

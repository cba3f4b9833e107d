import { beforeEach, describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { createWakeupRoutine, SWITCH_ON } from '#/control/testing/schedules';
import { routineActions } from '#/devices/schedules/routinesSlice';
import { setScreenSize } from '#/ui/testing/setScreenSize';
import { RoutineListView } from './RoutineListView';

const routine = createWakeupRoutine(['lamp'], { id: 201, hour: 6, minute: 30 });

let home: ReturnType<typeof openTestControls>;

beforeEach(() => {
  home = openTestControls();
  home.addDevice('lamp', {});
  home.show(<RoutineListView />);
});

it('the list has enough space for many days and the time, even on a narrow phone', async () => {
  await setScreenSize({ width: 320, height: 640 });
  const allButFriday = [1, 2, 3, 4, 6, 7];
  home.store.dispatch(routineActions.addRoutine({ ...routine, dayOfWeek: allButFriday }));

  const daysAndTime = page.getByText('Mo, Tu, We, Th, Sa, Su 06:30');
  await expect.element(daysAndTime).toBeVisible();
  const { scrollWidth, clientWidth } = daysAndTime.element();
  expect(scrollWidth).toBeLessThanOrEqual(clientWidth);
});

describe('the switch of a routine', () => {
  const isEnabled = () => home.store.getState().routines[routine.id]?.isEnabled;

  it('deletes the routine from its devices when it is switched off', async () => {
    home.store.dispatch(routineActions.addRoutine({ ...routine, isEnabled: true }));

    await userEvent.click(page.getByRole('switch'));

    await expect.poll(isEnabled).toBe(false);
    expect(home.takeSent()).toContainEqual({ to: 'lamp', type: 'routine', action: 'delete', id: '201' });
  });

  it('stores the routine on its devices when it is switched on', async () => {
    home.store.dispatch(routineActions.addRoutine({ ...routine, isEnabled: false }));

    await userEvent.click(page.getByRole('switch'));

    await expect.poll(isEnabled).toBe(true);
    const commands = expect.stringContaining(SWITCH_ON); // the time comes first
    const storeOnLamp = { to: 'lamp', action: 'put', id: '201', commands };
    expect(home.takeSent()).toContainEqual(expect.objectContaining(storeOnLamp));
  });
});

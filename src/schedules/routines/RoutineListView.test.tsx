import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { wakeup } from '#/control/testing/schedules';
import { routineActions } from '#/devices/schedules/routinesSlice';
import { takeRoutineCommands } from '../testing/takeRoutineCommands';
import { RoutineListView } from './RoutineListView';

const routine = wakeup(['lamp']);

let home: ReturnType<typeof openTestControls>;

beforeEach(() => {
  home = openTestControls();
  home.addDevice('lamp', {}, { onboardingComplete: true });
  home.show(<RoutineListView />);
});

describe('on a narrow phone', () => {
  const { innerWidth, innerHeight } = window;
  beforeEach(() => page.viewport(320, 640));
  afterEach(() => page.viewport(innerWidth, innerHeight));

  const [MO, TU, WE, TH, FR, SA, SU] = [1, 2, 3, 4, 5, 6, 7] as const;
  it.each([
    { dayOfWeek: [SU, SA], text: 'Weekend 06:30' },
    { dayOfWeek: [FR, MO, TU, WE, TH], text: 'Weekdays 06:30' },
    { dayOfWeek: [WE, MO], text: 'Mo, We 06:30' },
    { dayOfWeek: [MO, TU, WE, TH, FR, SA, SU], text: 'Every day 06:30' },
    { dayOfWeek: [MO, TU, WE, TH, SA, SU], text: 'Mo, Tu, We, Th, Sa, Su 06:30' },
  ])('there is enough space for $text', async ({ dayOfWeek, text }) => {
    home.store.dispatch(routineActions.addRoutine({ ...routine, dayOfWeek }));

    const days = page.getByText(text);
    await expect.element(days).toBeVisible();
    expect(days.element().scrollWidth).toBeLessThanOrEqual(days.element().clientWidth);
  });
});

describe('the switch of a routine', () => {
  const isEnabled = () => home.store.getState().routines[routine.id]?.isEnabled;

  it('deletes the routine from its devices when it is switched off', async () => {
    home.store.dispatch(routineActions.addRoutine(routine));

    await userEvent.click(page.getByRole('switch'));

    expect(isEnabled()).toBe(false);
    expect(takeRoutineCommands(home)).toContain('lamp delete');
  });

  it('stores the routine on its devices when it is switched on', async () => {
    home.store.dispatch(routineActions.addRoutine({ ...routine, isEnabled: false }));

    await userEvent.click(page.getByRole('switch'));

    expect(isEnabled()).toBe(true);
    expect(takeRoutineCommands(home)).toContain('lamp put');
  });
});

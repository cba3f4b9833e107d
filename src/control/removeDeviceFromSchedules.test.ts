import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { roomActions } from '#/devices/roomsSlice';
import { routineActions } from '#/devices/schedules/routinesSlice';
import { getTimers, timerActions } from '#/devices/schedules/timersSlice';
import { createWhiteLamp } from '#/devices/testing/deviceRecords';
import { removeDevice } from './removeDevice';
import { expectNoTraceOf } from './testing/expectNoTraceOf';
import { openTestHome, type TestHome } from './testing/openTestHome';
import { createTeaTimer, createWakeupRoutine, lampTask } from './testing/schedules';

// Routines and timers consist of tasks, and each task has a list of lamps.

describe('when the user removes a lamp,', () => {
  let home: TestHome;
  beforeEach(() => {
    home = openTestHome();
    home.addDevice('old', { name: 'Old' });
    home.addDevice('other', { name: 'Other' });
  });
  afterEach(() => home.close());

  it('a routine keeps its other lamp', () => {
    const routine = createWakeupRoutine(['old', 'other'], { id: 201 });
    home.store.dispatch(routineActions.addRoutine(routine));

    removeDevice(home.record('old'));

    const taskForOther = { ...lampTask(['other']), name: 'Other' }; // The changed task is named after its lamp.
    expect(home.store.getState().routines).toEqual({ 201: { ...routine, tasks: [taskForOther] } });
    expectNoTraceOf('old', home);
  });

  it('a routine without other lamps is removed', () => {
    home.store.dispatch(routineActions.addRoutine(createWakeupRoutine(['old'])));
    removeDevice(home.record('old'));
    expect(home.store.getState().routines).toEqual({});
    expectNoTraceOf('old', home);
  });

  it('a timer keeps a task that has no lamps left if another task still has one', () => {
    const timer = createTeaTimer([], { tasks: [lampTask(['old']), lampTask(['other'])] });
    home.store.dispatch(timerActions.addTimer(timer));

    removeDevice(home.record('old'));

    expect(getTimers(home.store.getState())).toEqual([
      { ...timer, tasks: [lampTask([]), lampTask(['other'])] },
    ]);
    expectNoTraceOf('old', home);
  });

  it('a timer without other lamps is removed', () => {
    home.store.dispatch(timerActions.addTimer(createTeaTimer(['old'])));
    removeDevice(home.record('old'));
    expect(getTimers(home.store.getState())).toEqual([]);
    expectNoTraceOf('old', home);
  });

  it('each task that had the lamp is named after its rooms and its remaining lamps', () => {
    home.addDevice('first', { name: 'First' });
    addRoom('Hall', 'old');
    const roomAndLamps = { ...lampTask(['other', 'old', 'first']), rooms: ['Hall'] };
    const onlyRoom = { ...lampTask(['old']), rooms: ['Hall'] };
    const routine = createWakeupRoutine([], { id: 201, tasks: [roomAndLamps, onlyRoom] });
    home.store.dispatch(routineActions.addRoutine(routine));

    removeDevice(home.record('old'));

    expect(home.store.getState().routines[201]?.tasks).toMatchObject([
      { name: 'Hall, Other, First' },
      { name: 'Hall' },
    ]);
  });

  function addRoom(name: string, lamp: string): void {
    const devices = [createWhiteLamp(lamp)];
    home.store.dispatch(roomActions.addRoom({ id: name, name, icon: '', type: 'room', devices }));
  }
});

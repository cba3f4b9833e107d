import { afterEach, beforeEach, expect, it, type MockInstance, vi } from 'vitest';
import { AutomationService } from '#/communication/cloud/api/automationService';
import type { Automation } from '#/devices/schedules/automation';
import { automationActions, getAutomations } from '#/devices/schedules/automationsSlice';
import { createWhiteLamp } from '#/devices/testing/deviceRecords';
import { removeDevice } from './removeDevice';
import { expectNoTraceOf } from './testing/expectNoTraceOf';
import { openTestHome, type TestHome } from './testing/openTestHome';

// The cloud runs the automations, so the app only changes them if the cloud accepts the new list.

let home: TestHome;
let saveInCloud: MockInstance<typeof AutomationService.saveAutomation>;
beforeEach(() => {
  home = openTestHome();
  home.addDevice('old');
  home.addDevice('other');
  saveInCloud = vi.spyOn(AutomationService, 'saveAutomation').mockResolvedValue(undefined);
});
afterEach(() => home.close());

async function removeOldLamp(): Promise<void> {
  removeDevice(home.record('old'));
  await home.untilAnswered();
}

it('an automation that only switches the removed lamp is removed', async () => {
  addAutomation('automation', { trigger: 'other', switches: 'old' });

  await removeOldLamp();

  expect(readAutomations()).toEqual([]);
  expectNoTraceOf('old', home);
});

it('an automation that the removed lamp triggers stays, without the trigger’s lamp', async () => {
  addAutomation('automation', { trigger: 'old', switches: 'other' });

  await removeOldLamp();

  expect(readAutomations()).toMatchObject([{ id: 'automation' }]);
  expect(readSavedLists()).toEqual([readAutomations()]);
  expectNoTraceOf('old', home);
});

it('an automation of another lamp isn’t changed', async () => {
  addAutomation('automation', { trigger: 'other', switches: 'other' });
  const before = readAutomations();

  await removeOldLamp();

  expect(readAutomations()).toEqual(before);
  expect(saveInCloud).not.toHaveBeenCalled();
});

it('the cloud gets the list of remaining automations each time one is removed', async () => {
  addAutomation('first', { trigger: 'other', switches: 'old' });
  addAutomation('second', { trigger: 'other', switches: 'old' });
  addAutomation('kept', { trigger: 'other', switches: 'other' });

  await removeOldLamp();

  const afterFirst = [{ id: 'second' }, { id: 'kept' }];
  const afterSecond = [{ id: 'kept' }];
  expect(readSavedLists()).toMatchObject([afterFirst, afterSecond]);
});

it('when one automation is removed and another changed, the cloud gets all that remain', async () => {
  addAutomation('removed', { trigger: 'other', switches: 'old' });
  addAutomation('changed', { trigger: 'old', switches: 'other' });
  addAutomation('kept', { trigger: 'other', switches: 'other' });

  await removeOldLamp();

  expect(readAutomations()).toMatchObject([{ id: 'changed' }, { id: 'kept' }]);
  expect(readSavedLists().at(-1)).toEqual(readAutomations());
});

it('the automations stay if the cloud can’t be reached', async () => {
  addAutomation('automation', { trigger: 'other', switches: 'old' });
  saveInCloud.mockRejectedValue(new Error('offline'));

  await removeOldLamp();

  expect(home.store.getState().devices).not.toHaveProperty('old');
  expect(readAutomations()).toMatchObject([{ id: 'automation' }]);
});

function readAutomations(): Automation[] {
  return getAutomations(home.store.getState());
}

/** Returns all lists of automations that the cloud has got, in order. */
function readSavedLists(): Automation[][] {
  return saveInCloud.mock.calls.map(([, { automations }]) => automations);
}

/** Adds an automation that switches one lamp on after another one was switched on. */
function addAutomation(id: string, lamps: { trigger: string; switches: string }): void {
  const service = { deviceType: 'light', state: { status: 'on' as const } };
  const automation: Automation = {
    id,
    name: id,
    isEnabled: true,
    triggers: [{ name: '', device: { entityInfo: [createWhiteLamp(lamps.trigger)], service } }],
    actions: [{ name: '', entityInfo: [createWhiteLamp(lamps.switches)], service }],
    conditions: [],
  };
  home.store.dispatch(automationActions.addAutomation(automation));
}

import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { AutomationService } from '#/communication/cloud/api/automationService';
import type { Automation } from '#/devices/schedules/automation';
import { automationActions } from '#/devices/schedules/automationsSlice';
import { createWhiteLamp } from '#/devices/testing/deviceRecords';
import { removeDevice } from './removeDevice';
import { expectNoTraceOf } from './testing/expectNoTraceOf';
import { openTestHome, type TestHome } from './testing/openTestHome';

// The cloud runs the automations, so the app only changes them if the cloud accepts the new list.

describe('when the user removes a lamp,', () => {
  let home: TestHome;
  beforeEach(() => {
    home = openTestHome();
    home.addDevice('old');
    home.addDevice('other');
    addAutomation('switches-old', { switches: 'old' });
    addAutomation('triggered-by-old', { switches: 'other', triggeredBy: 'old' });
    addAutomation('only-other', { switches: 'other', triggeredBy: 'other' });
  });
  afterEach(() => home.close());

  it('only automations that switch no other lamp are removed', async () => {
    letCloudAcceptChanges();

    await removeOldLamp();

    expect(Object.keys(getAutomations())).toEqual(['triggered-by-old', 'only-other']);
    expectNoTraceOf('old', home);
  });

  it('the cloud gets the list of automations after each change', async () => {
    const saveAutomation = letCloudAcceptChanges();

    const before = getAutomations();
    await removeOldLamp();
    const after = getAutomations();

    const savedLists = saveAutomation.mock.calls.map(([, { automations }]) => automations);
    expect(savedLists).toEqual([
      // First, "switches-old" is removed.
      [before['triggered-by-old'], before['only-other']],
      // Then the old lamp is removed from "triggered-by-old".
      [after['triggered-by-old'], after['only-other']],
    ]);
  });

  it('its automations stay if the cloud can’t be reached', async () => {
    vi.spyOn(AutomationService, 'saveAutomation').mockRejectedValue(new Error('offline'));

    await removeOldLamp();

    expect(home.store.getState().devices).not.toHaveProperty('old');
    expect(getAutomations()).toHaveProperty('switches-old');
  });

  function letCloudAcceptChanges() {
    return vi.spyOn(AutomationService, 'saveAutomation').mockResolvedValue(undefined);
  }

  async function removeOldLamp(): Promise<void> {
    removeDevice(home.record('old'));
    await home.untilAnswered();
  }

  function getAutomations(): Record<string, Automation> {
    return home.store.getState().automations;
  }

  /** Adds an automation that switches one lamp on, perhaps after another one was switched on. */
  function addAutomation(id: string, lamps: { switches: string; triggeredBy?: string }): void {
    const service = { deviceType: 'light', state: { status: 'on' as const } };
    const actionOn = (lamp: string) => ({ entityInfo: [createWhiteLamp(lamp)], service });
    const automation: Automation = {
      id,
      name: id,
      isEnabled: true,
      triggers: lamps.triggeredBy ? [{ name: '', device: actionOn(lamps.triggeredBy) }] : [],
      actions: [{ name: '', ...actionOn(lamps.switches) }],
      conditions: [],
    };
    home.store.dispatch(automationActions.addAutomation(automation));
  }
});

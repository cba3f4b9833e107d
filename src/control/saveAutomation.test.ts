/*
 * Checks which lists `saveAutomation` sends to a mocked cloud, and what the store holds
 * afterwards. Each test starts with the porch and the hall in both places. The mock writes every
 * accepted list back to the simulated cloud, where the next change reads it.
 */
import { beforeEach, expect, it, type MockInstance, vi } from 'vitest';
import { AutomationService } from '#/communication/cloud/api/automationService';
import { sleep } from '#/core/time';
import type { Automation } from '#/devices/schedules/automation';
import { automationActions, getAutomations } from '#/devices/schedules/automationsSlice';
import { type AutomationChange, saveAutomation } from './saveAutomation';
import { openTestHome, type TestHome } from './testing/openTestHome';

// Automations run in the cloud, which accepts only the whole list. So for each change, the app reads the cloud's list,
// changes one automation, and sends the list back.

const emptyAutomation = { isEnabled: true, triggers: [], actions: [], conditions: [] };
const porch: Automation = { ...emptyAutomation, id: 'porch', name: 'Porch' };
const hall: Automation = { ...emptyAutomation, id: 'hall', name: 'Hall' };
const garage: Automation = { ...emptyAutomation, id: 'garage', name: 'Garage' };
const porchOff = { ...porch, isEnabled: false };
const hallOff = { ...hall, isEnabled: false };

let home: TestHome;
let saveInCloud: MockInstance<typeof AutomationService.saveAutomation>;
beforeEach(() => {
  home = openTestHome();
  home.store.dispatch(automationActions.setAutomations({ porch, hall }));
  home.replaceSettingsInCloud({ automations: [porch, hall] });
  saveInCloud = vi
    .spyOn(AutomationService, 'saveAutomation')
    .mockImplementation(async (_token, { automations }) => home.replaceSettingsInCloud({ automations }));
});

/**
 * Stays undefined for an automation that isn't in the list, instead of creating an incomplete one.
 */
const switchOff: AutomationChange = (stored) => stored && { ...stored, isEnabled: false };
const getSentLists = () => saveInCloud.mock.calls.map(([, { automations }]) => automations);

it('changes at the same time are sent one after the other, so that none undoes another', async () => {
  saveInCloud.mockImplementation(async (_token, { automations }) => {
    await sleep(3000); // The cloud takes three seconds to store a list.
    home.replaceSettingsInCloud({ automations });
  });

  // All three start before the first is stored. If each read the list at once, the second would
  // send the porch still switched on.
  const changes = [
    saveAutomation('porch', switchOff),
    saveAutomation('garage', () => garage),
    saveAutomation('hall', () => undefined), // removes it
  ];
  // Three saves of three seconds each take nine seconds. Time has to pass before the promises are
  // awaited, as they can't settle without it.
  await home.pass(10_000);
  await Promise.all(changes);

  expect(getSentLists()).toEqual([
    [porchOff, hall],
    [porchOff, hall, garage],
    [porchOff, garage],
  ]);
  expect(getAutomations(home.store.getState())).toEqual([porchOff, garage]);
});

it('a change that the cloud refuses is dropped, and does not block the next one', async () => {
  // Only the first call fails. The second uses the mock from `beforeEach` again.
  saveInCloud.mockRejectedValueOnce(new Error('refused'));

  const refused = saveAutomation('porch', switchOff);
  const accepted = saveAutomation('hall', switchOff);
  await expect(refused).rejects.toThrow('refused');
  await accepted;

  // The second list has the porch switched on, because it is built from the cloud's list, which
  // the refused change never reached.
  expect(getSentLists()).toEqual([
    [porchOff, hall],
    [porch, hallOff],
  ]);
  expect(getAutomations(home.store.getState())).toEqual([porch, hallOff]);
});

it('nothing is sent if the cloud’s list can’t be read first', async () => {
  home.breakCloud();

  await expect(saveAutomation('porch', switchOff)).rejects.toThrow('offline');

  expect(saveInCloud).not.toHaveBeenCalled();
});

it('a change keeps what another phone has changed', async () => {
  // The other phone has added the garage, renamed the porch, and removed the hall.
  const renamedPorch = { ...porch, name: 'Front door' };
  // Only the cloud changes here, while the store still has the old porch and the hall. A list
  // built from the store would bring back the hall and the old name, and lose the garage.
  home.replaceSettingsInCloud({ automations: [garage, renamedPorch] });

  await saveAutomation('porch', switchOff);

  expect(getSentLists()).toEqual([[garage, { ...renamedPorch, isEnabled: false }]]);
});

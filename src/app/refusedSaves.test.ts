import { expect, it } from 'vitest';
import { sleep } from '#/core/time';
import { createAutomation } from './testing/newRecords';
import {
  createEmptyAnswer,
  interceptRequests,
  interceptSeparateSaves,
} from './testing/virtualHome/interceptRequests';
import { MINUTE, passTime, SECOND } from './testing/virtualHome/virtualTime';
import { alice, bob, cloud, expectEverywhere, expectNow } from './testing/virtualHome/virtualUsers';

it('uploads changes as soon as the cloud accepts them again', async () => {
  alice.blockSaves();
  alice.changeRoutine('Routine 1', { isEnabled: false });
  alice.removeRoutine('Routine 2');
  await passTime(MINUTE);

  await expectEverywhere({
    routines: [
      { name: 'Routine 1', isEnabled: false },
      { name: 'Routine 3', isEnabled: true },
    ],
  });
});

it('saves a new room again that another phone has overwritten, even if that fails for half a minute', async () => {
  // Bob's save is based on an outdated home, and arrives after the one with the new room.
  bob.setConditions({ behind: 4.5 * SECOND, saveDelay: 1.5 * SECOND });
  bob.renameRoom('Room 1', 'Hall');
  alice.addRoom('Attic');
  await passTime(0.7 * SECOND);
  alice.blockSaves();
  await passTime(30 * SECOND);

  await expectEverywhere({ rooms: ['Attic', 'Hall', 'Room 2', 'Room 3'] });
});

it('uploads the times of changes with a later change if the cloud has refused them', async () => {
  const readTimes = () => cloud.shared.settings.configuration.times;
  const acceptSaves = interceptRequests(cloud, async ({ method, proceed }) => {
    if (method === 'GET') return proceed();
    acceptSaves();
    return createEmptyAnswer(400);
  });
  alice.closeChannel();
  alice.renameRoom('Room 1', 'Hall');
  await passTime(MINUTE);
  expect(cloud.shared.settings.rooms[0]).toMatchObject({ name: 'Hall' });
  expect(readTimes()).toBeUndefined();

  await passTime(10 * MINUTE);
  alice.renameRoom('Hall', 'Attic');
  await passTime(MINUTE);

  expect(readTimes()).toHaveProperty('rooms');
});

it('keeps an automation and an effect if the cloud refuses to remove them', async () => {
  interceptSeparateSaves(cloud, async () => createEmptyAnswer(400));

  alice.removeAutomation('Automation 1').catch(() => {});
  alice.removeEffect('Effect 1').catch(() => {});

  await expectEverywhere({
    automations: ['Automation 1', 'Automation 2', 'Automation 3'],
    effects: ['Effect 1', 'Effect 2', 'Effect 3'],
  });
});

it('keeps an automation and an effect that were removed while the cloud refused all saves', async () => {
  alice.setConditions({ refusal: 503 });

  alice.removeAutomation('Automation 1').catch(() => {});
  alice.removeEffect('Effect 1').catch(() => {});
  await passTime(MINUTE);

  await expectEverywhere({
    automations: ['Automation 1', 'Automation 2', 'Automation 3'],
    effects: ['Effect 1', 'Effect 2', 'Effect 3'],
  });
});

it('shows only the first of two automations with the same trigger if the cloud refuses the second', async () => {
  const [lamp] = cloud.shared.settings.rooms[0]!.devices;
  const welcome = {
    ...createAutomation('Welcome'),
    triggers: [{ device: { entityInfo: [lamp], state: { power: true } } }],
  };

  for (const user of [alice, bob])
    user.createAutomation({ ...welcome, id: `Welcome of ${user.name}` } as never).catch(() => {});
  await passTime(10 * MINUTE);

  await expectEverywhere({ automations: ['Automation 1', 'Automation 2', 'Automation 3', 'Welcome'] });
});

it('shows a change on all phones if the cloud saves it after the phone has given up', async () => {
  interceptSeparateSaves(cloud, async ({ proceed }) => {
    setTimeout(proceed, 14 * SECOND);
    await sleep(11 * SECOND);
    throw new Error('Network Error');
  });

  const renaming = alice.renameAutomation('Automation 1', 'Evening');
  await Promise.all([expect(renaming).rejects.toThrow(), passTime(MINUTE)]);

  expectNow({ automations: ['Evening', 'Automation 2', 'Automation 3'] });
});

it('reports a failure if the cloud goes down while a new effect gets another number', async () => {
  let hasFailed = false;
  alice.setConditions({ saveDelay: 2 * SECOND });
  alice.createEffect('Fire').catch(() => {
    hasFailed = true;
  });
  await passTime(10);
  void bob.createEffect('Water'); // gets the same number, and is saved first
  await passTime(SECOND);

  interceptRequests(cloud, async ({ user, method, proceed }) => {
    if (user !== alice.name || method !== 'GET') return proceed();
    await sleep(10);
    throw new Error('Network Error');
  });
  await passTime(5 * SECOND);

  expect(hasFailed).toBe(true);
});

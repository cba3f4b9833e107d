import { beforeEach, describe, expect, it, vi } from 'vitest';
import { effectActions } from '#/devices/effects/effectsSlice';
import { musicSyncActions } from '#/devices/effects/musicSyncSlice';
import { createEffect } from './testing/newRecords';
import { DAY, MINUTE, passTime, SECOND, untilDone } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  carol,
  cloud,
  expectInCloud,
  expectInTheEnd,
  letPhonesSync,
  saveFirstTimes,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

/*
 * The phones of an account share a list of effects for lamps and of scenes for air purifiers. A phone that changes the
 * list saves it in the cloud, and sends it to the others on the live channel (`publishEffects`).
 */
beforeEach(() => startSharedHome());

it('a new effect is sent to the other phones once', async () => {
  const sent = vi.spyOn(cloud, 'receive');

  await untilDone(alice.addEffect('Fire'));
  await letPhonesSync(); // in case another phone sends it back

  expect(bob.effects()).toContain('Fire');
  expect(sent.mock.calls.filter(([, event]) => event === 'publishEffects')).toHaveLength(1);
  await expectInTheEnd({ effects: ['Effect 1', 'Effect 2', 'Effect 3', 'Fire'] });
});

// Phones decide by the times of changes which version of an effect is the latest. These times are part of the settings.
it('the time of a change to an effect is saved before the effect, so that other phones accept the change', async () => {
  await untilDone(alice.changeEffect('Effect 1', { icon: 'flame' }));
  await letPhonesSync();

  cloud.faults.add({ what: 'POST /settings', delay: 5 * SECOND });
  await untilDone(alice.changeEffect('Effect 1', { icon: 'wave' }));
  await passTime(SECOND);

  expect(bob.effect('Effect 1')).toMatchObject({ icon: 'wave' });
});

describe('after Alice’s live channel was closed for a while', () => {
  beforeEach(async () => {
    await passTime(MINUTE); // after that, phones only read the effects for a reason
    alice.closeChannel();
  });

  it('her phone shows the effects that it has missed, and keeps them in later saves', async () => {
    await untilDone(bob.addEffect('Fire'));
    await letPhonesSync();
    expect(alice.effects()).not.toContain('Fire');

    alice.openChannel();
    await passTime(SECOND);
    expect(alice.effects()).toContain('Fire');
    await untilDone(alice.addEffect('Water'));

    await expectInTheEnd({ effects: ['Effect 1', 'Effect 2', 'Effect 3', 'Fire', 'Water'] });
  });

  it('other phones show the effects that she has saved in the meantime', async () => {
    await untilDone(alice.addEffect('Fire'));
    await letPhonesSync();
    expect(bob.effects()).not.toContain('Fire');

    alice.openChannel();
    await passTime(10 * SECOND);

    expect(bob.effects()).toContain('Fire');
  });
});

// The phone stores when a scene ends, and saves that together with the effects.
describe('starting a scene removes no effects', () => {
  /** The scene as the cloud has it after its start was saved. */
  const startedScene = { label: 'Effect 1', running_until: 1 };

  function startScene(): void {
    const { id } = alice.effect('Effect 1');
    alice.dispatch(effectActions.updateEffect({ id, running_until: startedScene.running_until }));
  }

  it('that the phone could not read yet', async () => {
    alice.logOut();
    const sceneBefore = { ...createEffect(150, 'Effect 1'), running_until: 0 };
    cloud.storedAccount.effects = [sceneBefore, createEffect(153, 'Fire')];
    cloud.faults.add({ what: 'GET /effects', status: 503 });
    alice.logIn();

    startScene(); // Until her phone has read the effects, it has the list from before the logout.
    await letPhonesSync();
    expectInCloud({ effects: [{ label: 'Effect 1', running_until: 0 }, 'Fire'] });

    cloud.faults.clear();
    await letPhonesSync();
    expect(alice.effects()).toEqual(['Effect 1', 'Fire']);
    expectInCloud({ effects: [startedScene, 'Fire'] });
  });

  it('that the phone missed while it slept', async () => {
    await letPhonesSync();
    cloud.storedAccount.effects = [...cloud.storedAccount.effects, createEffect(153, 'Fire')];

    vi.setSystemTime(Date.now() + 30 * SECOND); // The clock jumps, and timers run late.
    startScene();

    await expectInTheEnd({ effects: [startedScene, 'Effect 2', 'Effect 3', 'Fire'] });
  });

  // Settings are saved together with the times of all changes, by which phones decide whose effects are newer.
  it('that another phone has created right after a change of the settings', async () => {
    bob.dispatch(musicSyncActions.setIsEnabled(false));
    await bob.untilSaved();
    await untilDone(bob.addEffect('Fire'));
    for (const user of [bob, carol]) user.closeApp(); // so that their phones can't save the effect again

    startScene();

    await expectInTheEnd({ effects: [startedScene, 'Effect 2', 'Effect 3', 'Fire'] });
  });

  it('that another phone has created without a live channel, before its app was closed', async () => {
    bob.closeChannel();
    await untilDone(bob.addEffect('Fire'));
    bob.closeApp();

    startScene();
    await letPhonesSync();

    expect(alice.effects()).toEqual(['Effect 1', 'Effect 2', 'Effect 3', 'Fire']);
    await expectInTheEnd({ effects: [startedScene, 'Effect 2', 'Effect 3', 'Fire'] });
  });
});

// Alice's phone must save her effect at once, although it misses the removed ones.
describe('after Bob has removed all effects, Alice can create one', () => {
  it('while her phone still shows the removed ones', async () => {
    await saveFirstTimes();
    alice.loseChannelUnnoticed(); // so that her phone isn't notified of the removals
    await removeAllEffects();
    expect(alice.effects()).toEqual(['Effect 1', 'Effect 2', 'Effect 3']);

    await expectAliceCanCreateEffect();
  });

  it('if the cloud drops the times of changes', async () => {
    cloud.rewrite = ({ settings }) => void delete settings.configuration.times;
    alice.loseChannelUnnoticed();
    await removeAllEffects();

    await expectAliceCanCreateEffect();
  });

  it('after nobody has used the home for 70 days', async () => {
    alice.closeApp();
    await removeAllEffects();
    bob.closeApp();
    carol.closeApp();
    await passTime(70 * DAY); // Phones forget removals after 60 days.
    await alice.reopenApp();

    await expectAliceCanCreateEffect();
  });

  async function removeAllEffects() {
    for (const label of ['Effect 1', 'Effect 2', 'Effect 3']) void bob.removeEffect(label);
    await letPhonesSync();
  }

  async function expectAliceCanCreateEffect() {
    void alice.addEffect('Fire');
    await passTime(SECOND);
    expect(alice.effects()).toEqual(['Fire']);
    expectInCloud({ effects: ['Fire'] });
  }
});

it('a new effect is not duplicated if the cloud returns it with additional empty fields', async () => {
  alice.setConditions({ answerFormat: { columns: { duration: null, cwww: false, icon: '' } } });

  await untilDone(alice.addEffect('Fire'));
  await letPhonesSync();

  expect(alice.effects()).toEqual(['Effect 1', 'Effect 2', 'Effect 3', 'Fire']);
  await expectInTheEnd({ effects: ['Effect 1', 'Effect 2', 'Effect 3', 'Fire'] });
});

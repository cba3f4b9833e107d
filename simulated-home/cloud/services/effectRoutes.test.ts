import { afterEach, beforeEach, expect, it } from 'vitest';
import { type CloudCaller, createCaller } from '../../testing/createCaller.ts';
import { type SimulatedHome, startSimulatedHome } from '../../testing/startSimulatedHome.ts';

const ownEffect = { id: 299, label: 'Mine', colors: ['#ffffff'], commands: 'p 1;' };

let home: SimulatedHome;
let demo: CloudCaller;
beforeEach(async () => {
  home = await startSimulatedHome();
  demo = await createCaller(home.cloud).logIn(home.cloud.demoAccount);
});
afterEach(() => home.close());

const readEffects = async () => (await demo('GET /effects')).body as { id: number }[];

it('an account has built-in effects for lamps and for purifiers', async () => {
  const effects = await readEffects();

  expect(effects).toContainEqual(expect.objectContaining({ id: 100, cwww: true })); // for lamps
  expect(effects).toContainEqual(expect.objectContaining({ id: 205, air_purifier: true }));
});

// The second call doesn't report the effect to voice assistants.
it.each(['POST /effects/addUpdateEffects', 'POST /effects/addUpdateEffectsWithoutThirdParty'])(
  'an effect can be added and renamed with %s',
  async (save) => {
    const builtInEffects = await readEffects();

    await demo(save, [ownEffect]);
    expect(await readEffects()).toEqual([...builtInEffects, ownEffect]);

    const renamedEffect = { ...ownEffect, label: 'Ours' };
    await demo(save, [renamedEffect]);
    expect(await readEffects()).toEqual([...builtInEffects, renamedEffect]);
  },
);

it('the answer to a deletion contains the other effects', async () => {
  const [first, second, ...otherEffects] = await readEffects();

  const { body } = await demo('DELETE /effects', [first!.id, second!.id]);

  expect(body).toEqual(otherEffects);
  expect(await readEffects()).toEqual(otherEffects);
});

it('all effects can be replaced at once', async () => {
  await demo('POST /effects', [ownEffect]);

  expect(await readEffects()).toEqual([ownEffect]);
});

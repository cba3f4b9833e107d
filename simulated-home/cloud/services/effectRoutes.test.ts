import { randomUUID } from 'node:crypto';
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { type CloudCaller, createCaller } from '../../testing/createCaller.ts';
import { type SimulatedHome, startSimulatedHome } from '../../testing/startSimulatedHome.ts';

const ownEffect = { id: 299, label: 'Mine', colors: ['#ffffff'], commands: 'p 1;' };

let home: SimulatedHome;
let newUser: CloudCaller;
beforeAll(async () => {
  home = await startSimulatedHome();
});
afterAll(() => home.close());
beforeEach(async () => {
  newUser = await createCaller(home.cloud).register(`${randomUUID()}@tovra.example`);
});

const readEffects = async () => (await newUser('GET /effects')).body as { id: number }[];

// The second call doesn't report the effect to voice assistants.
it.each(['POST /effects/addUpdateEffects', 'POST /effects/addUpdateEffectsWithoutThirdParty'])(
  'an effect can be added and renamed with %s',
  async (save) => {
    const builtInEffects = await readEffects();

    await newUser(save, [ownEffect]);
    expect(await readEffects()).toEqual([...builtInEffects, ownEffect]);

    const renamedEffect = { ...ownEffect, label: 'Ours' };
    await newUser(save, [renamedEffect]);
    expect(await readEffects()).toEqual([...builtInEffects, renamedEffect]);
  },
);

it('the answer to a deletion contains the other effects', async () => {
  const [first, second, ...otherEffects] = await readEffects();

  const { body } = await newUser('DELETE /effects', [first!.id, second!.id]);

  expect(body).toEqual(otherEffects);
  expect(await readEffects()).toEqual(otherEffects);
});

it('all effects can be replaced at once', async () => {
  await newUser('POST /effects', [ownEffect]);

  expect(await readEffects()).toEqual([ownEffect]);
});

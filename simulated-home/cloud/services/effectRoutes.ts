import { z } from 'zod';
import type { Route } from '../../server/httpRouter.ts';
import { forAccount, forReader } from '../accounts/accounts.ts';
import type { Cloud } from '../cloud.ts';
import type { Account, Effect } from '../cloudData.ts';
import { parseBody } from '../parseBody.ts';

/** Whatever apps keep there: newer ones know more kinds. */
export const AnyEffects = z.array(z.looseObject({})).transform((effects) => effects as unknown as Effect[]);

const Effects = z.array(
  z.looseObject({ id: z.number(), label: z.string(), colors: z.array(z.string()), commands: z.string() }),
);

/** Each effect takes the place of the one with its id, or the end of the list. */
function addOrReplace(effects: Effect[], changed: Effect[]): Effect[] {
  const byId = new Map(effects.map((effect) => [effect.id, effect]));
  for (const effect of changed) byId.set(effect.id, effect);
  return [...byId.values()];
}

/** A path that changes the list and answers it as it is then. */
const change = <T>(
  method: 'POST' | 'DELETE',
  path: string,
  schema: z.ZodType<T>,
  apply: (effects: Account['effects'], body: T) => Effect[],
): Route<Cloud> => ({
  method,
  path,
  handle: forAccount(({ body }, { cloud, account }) => {
    const wish = parseBody(schema, body);
    cloud.data.change(() => {
      account.effects = apply(account.effects, wish);
    });
    return { json: account.effects };
  }),
});

export const effectRoutes: readonly Route<Cloud>[] = [
  {
    method: 'GET',
    path: '/effects',
    handle: forReader((_request, { account }) => ({ json: account.effects })),
  },
  change('POST', '/effects', Effects, (_effects, all) => all),
  change('POST', '/effects/addUpdateEffects', Effects, addOrReplace),
  // The same, without telling voice assistants of a new scene.
  change('POST', '/effects/addUpdateEffectsWithoutThirdParty', Effects, addOrReplace),
  change('DELETE', '/effects', z.array(z.number()), (effects, ids) =>
    effects.filter(({ id }) => !ids.includes(id)),
  ),
];

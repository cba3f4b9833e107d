import { z } from 'zod';
import type { Route } from '../../server/httpRouter.ts';
import { forAccount, forReader } from '../accounts/accounts.ts';
import type { Cloud } from '../cloud.ts';
import type { Account, Effect } from '../cloudData.ts';
import { parseBody } from '../parseBody.ts';

/** Accepts effects with any fields, because newer apps may store other kinds. */
export const AnyEffects = z.array(z.looseObject({})).transform((effects) => effects as unknown as Effect[]);

const Effects = z.array(
  z.looseObject({ id: z.number(), label: z.string(), colors: z.array(z.string()), commands: z.string() }),
);

/** Replaces effects whose id is already in the list, and appends new ones. */
function addOrReplace(effects: Effect[], changed: Effect[]): Effect[] {
  const byId = new Map(effects.map((effect) => [effect.id, effect]));
  for (const effect of changed) byId.set(effect.id, effect);
  return [...byId.values()];
}

/** Creates a route that changes the list of effects and returns the new list. */
const createChangeRoute = <T>(
  method: 'POST' | 'DELETE',
  path: string,
  schema: z.ZodType<T>,
  apply: (effects: Account['effects'], body: T) => Effect[],
): Route<Cloud> => ({
  method,
  path,
  handle: forAccount(({ body }, { cloud, account }) => {
    const input = parseBody(schema, body);
    cloud.data.change(() => {
      account.effects = apply(account.effects, input);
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
  createChangeRoute('POST', '/effects', Effects, (_effects, all) => all),
  createChangeRoute('POST', '/effects/addUpdateEffects', Effects, addOrReplace),
  // The same as `addUpdateEffects`, but voice assistants aren't notified of new scenes.
  createChangeRoute('POST', '/effects/addUpdateEffectsWithoutThirdParty', Effects, addOrReplace),
  createChangeRoute('DELETE', '/effects', z.array(z.number()), (effects, ids) =>
    effects.filter(({ id }) => !ids.includes(id)),
  ),
];

import { z } from 'zod';
import { ALEXA_REDIRECT_ORIGINS } from '#/core/environment';

const text = z.string().min(1);

const originOf = (address: string): string | null => {
  const { protocol, origin } = URL.canParse(address) ? new URL(address) : { protocol: '', origin: null };
  return protocol === 'https:' || protocol === 'http:' ? origin : null;
};

/** Any page can send a request, but only Alexa's own addresses may receive the account's code. */
const redirectAddress = text.refine((address) => {
  const origin = originOf(address);
  return origin !== null && ALEXA_REDIRECT_ORIGINS.includes(origin);
});

const linkingReqFromAlexaAppParamsSchema = z.strictObject({
  client_id: z.literal('alexa'),
  redirect_uri: redirectAddress,
  response_type: z.literal('code'),
  scope: z.literal('smarthome'),
  state: text,
});

const linkingReqCancelledSchema = z.strictObject({
  error: z.enum(['access_denied', 'access_denied#']),
  error_description: z.enum(['The customer denied the account linking request.', 'Access not permitted.']),
  state: text,
});

const linkingConsentInAlexaAppSchema = z.strictObject({ code: text, state: text });

const lwaFallbackConsentSchema = linkingConsentInAlexaAppSchema.extend({
  scope: z.literal('alexa::skills:account_linking'),
});

/** The valid parameters of a deep link to the Alexa screen. The first schema that matches is used. */
const schemas = {
  linkingReqFromAlexaAppParamsSchema,
  linkingReqCancelledSchema,
  lwaFallbackConsentSchema,
  linkingConsentInAlexaAppSchema,
};

export type LinkingParams = {
  [Name in keyof typeof schemas]: { schema: Name; params: z.infer<(typeof schemas)[Name]> };
}[keyof typeof schemas];

/** Returns a deep link's parameters with the name of their schema, or null if no schema matches. */
export function readLinkingParams(params: unknown): LinkingParams | null {
  for (const [schema, { safeParse }] of Object.entries(schemas)) {
    const { success, data } = safeParse(params);
    if (success) return { schema, params: data } as LinkingParams;
  }
  return null;
}

export const detectSchema = (params: unknown) => readLinkingParams(params)?.schema ?? null;

/*
 * Fetches a legal text without an account token, passes the locale in the query and to the
 * headers, and rejects malformed responses.
 */
import { z } from 'zod';
import { getLocale } from '#/i18n/locale';
import { connectionTimeouts } from '../../connectionTimeouts';
import { sendToCloud } from './requestFromCloud';
import { createAnonymousHeaders } from './requestHeaders';

const legalTextSchema = z.looseObject({
  version: z.string(),
  /** Markdown. */
  content: z.string(),
});

async function getLegalText(path: string): Promise<z.infer<typeof legalTextSchema>> {
  const locale = await getLocale();
  // The locale 'de' gives `?locale=de`; without a locale, the query is left out.
  const query = locale ? `?locale=${encodeURIComponent(locale)}` : '';
  const { data } = await sendToCloud({
    method: 'GET',
    path: `${path}${query}`,
    headers: createAnonymousHeaders(locale),
    timeout: connectionTimeouts.cloudRequest,
  });
  // Throws if the version or content is missing, for example if a web page came instead.
  return legalTextSchema.parse(data);
}

/** The texts that users have to accept, in their language. No login is needed to read them. */
export const legalService = {
  getTermsOfUse: () => getLegalText('/legal/termsOfUse'),
  getPrivacyPolicy: () => getLegalText('/legal/dataPrivacyPolicy'),
};

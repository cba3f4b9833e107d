import { readFile } from 'node:fs/promises';
import type { Route } from '../../server/httpRouter.ts';
import type { Cloud } from '../cloud.ts';

const VERSION = '2020-08-25';

/** Serves a legal text as Markdown, in the reader's language. */
const legalRoute = (name: string): Route<Cloud> => ({
  method: 'GET',
  path: `/legal/${name}`,
  async handle({ query, headers }, { url }) {
    const locale = query.get('locale') ?? headers['accept-language'] ?? '';
    const language = locale.startsWith('de') ? 'de' : 'en';
    const content = await readFile(new URL(`../legal/${name}.${language}.md`, import.meta.url), 'utf8');
    return { json: { version: VERSION, content: content.replaceAll('{{cloud}}', url) } };
  },
});

export const legalRoutes = [legalRoute('termsOfUse'), legalRoute('dataPrivacyPolicy')];
